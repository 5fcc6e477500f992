import { useEffect, useEffectEvent } from "react";
import { useOpenSettings } from "../../app/links/useOpenSettings.ts";

/** How a change of the backup password ended. */
export type ChangeOutcome = { code: string; oldCodeWithdrawn: boolean } | { failure: string; replaceBackup: boolean };

let showOnPage: ((outcome: ChangeOutcome) => void) | undefined;
let unseen: ChangeOutcome | undefined;

/**
 * A change goes on when its page is left, and the user has to learn which password and code hold now. Gives the
 * function that tells them: it opens the page again where it must.
 */
export function useChangeOutcome(show: (outcome: ChangeOutcome) => void): (outcome: ChangeOutcome) => void {
  const openSettings = useOpenSettings();
  const showHere = useEffectEvent(show);
  useEffect(() => {
    showOnPage = (outcome) => showHere(outcome);
    if (unseen) showOnPage(unseen);
    unseen = undefined;
    return () => (showOnPage = undefined);
  }, []);
  return (outcome) => {
    if (showOnPage) return showOnPage(outcome);
    unseen = outcome;
    openSettings("chat-history");
  };
}
