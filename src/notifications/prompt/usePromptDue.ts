import { useEffect, useState } from "react";
import { useOnboardingStore } from "../../agents/onboarding/onboardingStore.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { useOpenSheetsStore } from "../../app/ui/overlay/openSheets.ts";
import { useNotificationSettingsStore } from "../settings/notificationSettingsStore.ts";
import {
  getNotificationPermission,
  isNotificationSupported,
  syncNotificationPermission,
} from "../settings/permission.ts";

/** A moment after the chats are there, so that they are seen first. */
const PROMPT_DELAY_MS = 1500;

/** Whether the question for the permission is to be on the screen now. */
export function usePromptDue(): boolean {
  const ready = useSessionStore((state) => state.clientReady);
  const unanswered = useNotificationSettingsStore(
    ({ promptDismissed, permission }) => !promptDismissed && permission === "default",
  );
  const interrupted = useOpenSheetsStore(({ open }) => open.length > 0);
  // The tour gives way to any other dialog, so this one would push it off the screen.
  const onTour = useOnboardingStore(({ step }) => step !== undefined);
  const [due, setDue] = useState(false);

  const wanted = ready && unanswered;
  useEffect(() => {
    if (!wanted) return undefined;
    let ended = false;
    const timer = setTimeout(async () => {
      // The phone tells only now and then, and the user may have answered elsewhere.
      await syncNotificationPermission();
      if (!ended) setDue(isNotificationSupported() && getNotificationPermission() === "default");
    }, PROMPT_DELAY_MS);
    return () => {
      ended = true;
      clearTimeout(timer);
      setDue(false);
    };
  }, [wanted]);
  return due && !interrupted && !onTour;
}
