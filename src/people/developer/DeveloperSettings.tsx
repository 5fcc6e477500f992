/*
 * Puts two account repairs on a settings page and shows what each one did. FixTool and CleanUpTool
 * each hand their repair function to useTool, which fetches the client, runs the function and
 * keeps a running flag and the last result. The result flows back into the tool's own card as
 * counts and error texts. The two cards share no state, so one can run while the other is busy.
 * Cleaning up asks for confirmation first, because it leaves rooms, while the fix only changes the
 * list of direct chats.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { type ReactNode, useState } from "react";
import { getClient } from "../../app/client/clientState.ts";
import type { SettingsPageProps } from "../../app/links/settingsPages.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { PanelHeader } from "../../app/ui/settings/PanelHeader.tsx";
import { SettingsButton } from "../../app/ui/settings/SettingsButton.tsx";
import { CardGroup } from "../../app/ui/settings/SettingsRow.tsx";
import { translate } from "../../text/translate.ts";
import { cleanUpBrokenRooms } from "./cleanUpBrokenRooms.ts";
import { repairDirectMap } from "./repairDirectMap.ts";

/** Two repairs of the account's chats, each run by hand. */
export function DeveloperSettings({ onBack, onClose }: SettingsPageProps) {
  return (
    <>
      <PanelHeader title={translate("settings.home.developerTools")} onBack={onBack} onClose={onClose} />
      <div className="page page-stack type-label font-normal">
        <FixTool />
        <CleanUpTool />
        <p className="rounded-card bg-warning-tint p-3.5 text-warning">
          <b className="block font-semibold">{translate("settings.developer.toolsTitle")}</b>
          {translate("settings.developer.toolsBody")}
        </p>
      </div>
    </>
  );
}

function FixTool() {
  // The repair catches its own failures, so a failed run also arrives here as a result, with its
  // message in errors.
  const { running, result, run } = useTool(repairDirectMap);
  // Counts people, not rooms: one person with three direct chats adds 1. Before the first run
  // there is no result, and 0 keeps both duplicate lines hidden.
  const duplicates = result?.duplicatesFound ?? 0;
  return (
    <Tool name="fix" note="safe">
      <SettingsButton tone="secondary" busy={running} onClick={run}>
        {translate(running ? "settings.developer.fixing" : "settings.developer.fixTitle")}
      </SettingsButton>
      {result && (
        <Outcome title={translate("settings.developer.fixComplete")}>
          <p>{translate("settings.developer.foundDmRooms", { number: result.roomsFound })}</p>
          <p>{translate("settings.developer.addedRooms", { number: result.roomsAdded })}</p>
          {duplicates > 0 && (
            <p className="text-warning">{translate("settings.developer.duplicateUsers", { number: duplicates })}</p>
          )}
          <Errors errors={result.errors} />
          {duplicates > 0 && <p className="text-dimmed">{translate("settings.developer.duplicatesHint")}</p>}
          <p className="text-dimmed">{translate("settings.developer.refreshHint")}</p>
        </Outcome>
      )}
    </Tool>
  );
}

/**
 * Two clicks lead to a cleanup: the first swaps the button for a question, the second calls
 * confirm. The outcome of an earlier run stays visible below the question and goes only when a new
 * run starts.
 */
function CleanUpTool() {
  const { running, result, run } = useTool(cleanUpBrokenRooms);
  const [confirming, setConfirming] = useState(false);
  function confirm(): void {
    // Closing the question brings back the settings button, which is where the busy state and the
    // "cleaning" label show during the run.
    setConfirming(false);
    run();
  }
  // With 3 broken rooms of which 1 could not be left, the outcome reads 3 found, 2 left and one
  // error, and the closing hint is withheld because errors is not empty.
  return (
    <Tool name="clean" note="warning">
      {confirming ? (
        <div className="flex flex-wrap justify-end gap-2">
          <p className="w-full text-danger">{translate("settings.developer.confirmCleanup")}</p>
          <ActionButton onClick={() => setConfirming(false)}>{translate("settings.cancel")}</ActionButton>
          <ActionButton tone="danger" onClick={confirm}>
            {translate("settings.developer.yesCleanUp")}
          </ActionButton>
        </div>
      ) : (
        <SettingsButton tone="danger-soft" busy={running} onClick={() => setConfirming(true)}>
          {translate(running ? "settings.developer.cleaning" : "settings.developer.cleanTitle")}
        </SettingsButton>
      )}
      {result && (
        <Outcome title={translate("settings.developer.cleanupComplete")}>
          <p>{translate("settings.developer.foundBroken", { number: result.roomsFound })}</p>
          <p>{translate("settings.developer.leftRooms", { number: result.roomsLeft })}</p>
          <Errors errors={result.errors} />
          {result.errors.length === 0 && <p className="text-dimmed">{translate("settings.developer.cleanedHint")}</p>}
        </Outcome>
      )}
    </Tool>
  );
}

/**
 * Runs one repair at a time for the component that calls it. The tool must resolve even when it
 * fails, with the failure inside its result: only a resolved promise sets running back to false.
 */
function useTool<Result>(tool: (client: MatrixClient) => Promise<Result>) {
  // Result is missing until a run has finished, which is what the callers test before they show an
  // outcome.
  const [state, setState] = useState<{ running: boolean; result?: Result }>({ running: false });
  function run(): void {
    const client = getClient();
    // Without a client the state stays as it was, so the button does not turn busy and an earlier
    // result remains.
    if (!client) return console.warn("[DeveloperSettings] No Matrix client available");
    // Replaces the whole state, so the previous result disappears as soon as a new run begins.
    setState({ running: true });
    void tool(client).then((result) => setState({ running: false, result }));
  }
  return { ...state, run };
}

/**
 * Builds its translation keys from name and note: "clean" with "warning" reads cleanTitle,
 * cleanBody, warningLabel and warningBody. A new value in either union needs matching texts.
 */
function Tool({ name, note, children }: { name: "fix" | "clean"; note: "safe" | "warning"; children: ReactNode }) {
  return (
    <CardGroup>
      <div className="grid gap-2.5 p-3.5">
        <h3 className="type-name">{translate(`settings.developer.${name}Title`)}</h3>
        <p className="text-dimmed">{translate(`settings.developer.${name}Body`)}</p>
        <p className="text-dimmed">
          <b className="font-semibold text-text">{translate(`settings.developer.${note}Label`)}</b>{" "}
          {translate(`settings.developer.${note}Body`)}
        </p>
        {children}
      </div>
    </CardGroup>
  );
}

/**
 * The status role makes this a polite live region, so assistive technology can report the outcome
 * without moving the focus.
 */
function Outcome({ title, children }: { title: string; children: ReactNode }) {
  return (
    <div className="grid gap-1 border-t border-border pt-2.5 wrap-anywhere" role="status">
      <b className="font-semibold">{title}</b>
      {children}
    </div>
  );
}

function Errors({ errors }: { errors: string[] }) {
  if (errors.length === 0) return null;
  return <p className="text-danger">{translate("settings.developer.errors", { errors: errors.join(", ") })}</p>;
}
