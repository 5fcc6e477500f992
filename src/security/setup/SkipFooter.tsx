/*
 * Draws the skip button and its hint, and hands the press to skipSetup. The button is disabled
 * while the store is busy; testId tells apart the places that use it.
 */
import { translate } from "../../text/translate.ts";
import { skipSetup } from "./leaveSetup.ts";
import { useSetupStore } from "./setupStore.ts";

/** The way into the chats without the history. */
export function SkipFooter({ testId }: { testId: string }) {
  const busy = useSetupStore((state) => state.busy);
  return (
    <footer className="skip">
      <button type="button" className="text-button" disabled={busy} onClick={skipSetup} data-testid={testId}>
        {translate("auth.setup.skip")}
      </button>
      <p>{translate("auth.setup.skipHint")}</p>
    </footer>
  );
}
