/*
 * Shows a sheet in which the user picks one of a sign-in request's numbers and allows it, or
 * denies it. Both buttons lead to one function, which tells the parent to hold the question, sends
 * the answer and then either closes the sheet or shows an error. While an answer is under way the
 * controls are locked. After a failure only closing is left, so the same sheet never sends a
 * second answer.
 */
import { Monitor } from "lucide-react";
import { useState } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { serverErrorText } from "../../app/errors/serverErrorText.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { AuthAlert } from "../../app/ui/auth/AuthAlert.tsx";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { DialogActions } from "../../app/ui/DialogActions.tsx";
import { Overlay, OverlayTitle } from "../../app/ui/Overlay.tsx";
import { stripServerName } from "../../app/ui/stripServerName.ts";
import { useHasBeenRead } from "../../app/waiting/useHasBeenRead.ts";
import { useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";
import { RichText } from "../../text/RichText.tsx";
import { translate } from "../../text/translate.ts";
import { useTipVisible } from "../onboarding/onboardingStore.ts";
import { markTipSeen } from "../onboarding/saveOnboarding.ts";
import { answerComputerSignin, type ComputerSigninAnswer } from "./answerComputerSignin.ts";
import type { ComputerSigninRequest } from "./computerSigninRequests.ts";

interface AllowComputerQuestionProps {
  /**
   * The component keeps its choice and error in its own state, so the parent has to give it a new
   * key for each request; otherwise a number picked for one would carry over to the next.
   */
  request: ComputerSigninRequest;
  /** An answer is on its way: the question stays until it's closed. */
  onAnswer(): void;
  /**
   * Called once an answer has gone through, by the button that replaces the others after a
   * failure, and when the user dismisses the sheet after it has been up long enough to be read.
   */
  onClose(): void;
}

/**
 * Denying and dismissing take a single tap, so both wait for hasBeenRead. Allowing has no such
 * wait, but it needs a number to be picked first.
 */
export function AllowComputerQuestion({ request, onAnswer, onClose }: AllowComputerQuestionProps) {
  // Undefined means that nothing is picked. The checks compare with undefined and don't test for
  // truth, so that a 0 among the choices would count as a number.
  const [chosen, setChosen] = useState<number>();
  // Names the button that shows as busy, and locks the numbers and both buttons as long as it is
  // set.
  const [sending, setSending] = useState<"allow" | "deny">();
  // Any text here disables the numbers and swaps the two buttons for one that closes.
  const [error, setError] = useState("");
  // Two agents can ask at once: the second half of a double click is meant for the first.
  const hasBeenRead = useHasBeenRead();

  async function answer(choice: ComputerSigninAnswer): Promise<void> {
    const client = getClient();
    // Without a client nothing happens at all: the parent isn't told to hold the question, and the
    // sheet stays as it was.
    if (!client || sending) return;
    // The news of an answer reaches all devices, this one too, and mustn't take the sheet away before its outcome shows.
    onAnswer();
    setSending(choice.allow ? "allow" : "deny");
    setError("");
    try {
      // An "allow" whose reply was lost still resolves if the agent turns out to run on another
      // computer than before, so the catch below is reached only when no such change was seen.
      await answerComputerSignin(client, request, choice);
      // A denial counts as well: whoever has answered once no longer needs the longer explanation.
      markTipSeen("number");
      onClose();
      // Only an "allow" changes where the agent runs, so only then is the list loaded again. The
      // sheet is closed already and doesn't wait for it.
      if (choice.allow) void useMyAgentsStore.getState().load();
    } catch (failure) {
      console.error("[Agents] Answering a sign-in failed:", failure);
      // The translated sentence is the fallback for failures that carry no text of their own to
      // show.
      setError(serverErrorText(failure, translate("agents.allowComputer.failed")));
    }
    // Reached after success and failure alike, since the catch doesn't throw again. After a
    // failure this ends the busy state while the error stays.
    setSending(undefined);
  }

  return (
    <Overlay
      open
      unasked
      onClose={() => hasBeenRead && onClose()}
      title={translate("agents.allowComputer.title")}
      visibleTitle
    >
      <div className="dialog" data-testid="allow-computer-sheet">
        <div className="flex items-center gap-3">
          <span className="grid size-10 flex-none place-items-center rounded-control bg-accent-tint text-accent">
            <Monitor className="icon" aria-hidden />
          </span>
          <OverlayTitle className="type-heading">{translate("agents.allowComputer.title")}</OverlayTitle>
        </div>
        <p className="caption mt-5 mb-2">{translate("agents.allowComputer.toRun")}</p>
        <AgentCard agentId={request.agentId} />
        <NumberPrompt />
        <div role="radiogroup" aria-label={translate("agents.allowComputer.number")} className="grid grid-cols-3 gap-3">
          {request.choices.map((number) => (
            <label
              key={number}
              className="wide-button secondary relative h-16 type-title tabular-nums has-checked:border-accent has-checked:bg-accent-tint has-checked:text-accent has-disabled:opacity-50"
            >
              <input
                type="radio"
                name="agent-number"
                className="absolute inset-0 cursor-pointer appearance-none rounded-card"
                checked={chosen === number}
                disabled={Boolean(sending || error)}
                onChange={() => setChosen(number)}
              />
              <span className="cut">{number}</span>
            </label>
          ))}
        </div>
        <div className="pt-4 empty:hidden">{error && <AuthAlert>{error}</AuthAlert>}</div>
        <DialogActions>
          {error ? (
            <ActionButton onClick={onClose}>{translate("agents.allowComputer.close")}</ActionButton>
          ) : (
            <>
              <ActionButton
                busy={sending === "deny"}
                disabled={Boolean(sending)}
                aria-disabled={!hasBeenRead}
                onClick={() => hasBeenRead && void answer({ allow: false })}
              >
                {translate("agents.allowComputer.deny")}
              </ActionButton>
              <ActionButton
                tone="primary"
                busy={sending === "allow"}
                disabled={chosen === undefined || Boolean(sending)}
                onClick={() => chosen !== undefined && void answer({ allow: true, number: chosen })}
              >
                {translate("agents.allowComputer.allow")}
              </ActionButton>
            </>
          )}
        </DialogActions>
      </div>
    </Overlay>
  );
}

/**
 * Shows who is asking. The colour comes from the ID and not from the name, so it stays the same
 * when a better name turns up.
 */
function AgentCard({ agentId }: { agentId: string }) {
  // Stays undefined while the list isn't loaded or lacks this agent; the card then does without a
  // picture.
  const agent = useMyAgentsStore((state) => state.agents.find(({ userId }) => userId === agentId));
  // Takes the name from the user's own agents, then from what the client knows of the account, and
  // at last the bare ID. Only the first is subscribed to: a display name that the client learns
  // later shows with the next render.
  const name = agent?.name ?? getClient()?.getUser(agentId)?.displayName ?? agentId;
  return (
    <div className="flex items-center gap-3 rounded-card border border-border bg-elevated px-3.5 py-2.5">
      <Avatar size={32} src={agent?.avatarUrl} alt="" fallbackText={name} colorSeed={agentId} />
      <div className="min-w-0">
        <p className="cut type-name">{name}</p>
        <p className="cut type-note text-dimmed">{stripServerName(agentId)}</p>
      </div>
    </div>
  );
}

/** What to do with the numbers, for newcomers in more words. */
function NumberPrompt() {
  // The tip goes away for good by its own button or with the first answer that succeeds; both mark
  // the same key, "number".
  const explained = useTipVisible("number");
  if (!explained) return <p className="caption mt-5 mb-2">{translate("agents.allowComputer.tapNumber")}</p>;
  return (
    <div
      className="mt-5 mb-3 flex items-center gap-2 rounded-card bg-accent-tint py-2 pr-2 pl-3.5"
      data-testid="tip-number"
    >
      <p className="flex-1 type-label font-normal">
        <RichText textKey="agents.allowComputer.tip" tags={{ b: <b /> }} />
      </p>
      <ActionButton onClick={() => markTipSeen("number")} data-testid="button-tip-number">
        {translate("agents.allowComputer.gotIt")}
      </ActionButton>
    </div>
  );
}
