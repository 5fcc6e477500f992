import { useEffect, useRef } from "react";
import { useMatch } from "react-router";
import { useSettingsDialogStore } from "../../app/links/settingsDialogStore.ts";
import { settingsPath } from "../../app/links/settingsPages.ts";
import { useOpenSettings } from "../../app/links/useOpenSettings.ts";
import { clearDeleteConfirmation, readDeleteConfirmation } from "../../app/session/passwordCheck/deleteConfirmation.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { useIsMobileLayout } from "../../app/ui/useIsMobileLayout.ts";

/**
 * A deletion that waits for its provider lives as long as its page is shown: whoever leaves the page, by whatever way,
 * has called it off. After a new start of the app, which the visit to the provider may cause, the page comes back.
 */
export function useDeletionWatch(): void {
  const userId = useSessionStore((state) => state.userId);
  const inSetup = useSessionStore((state) => state.loginSetupActive);
  const phone = useIsMobileLayout();
  const inDialog = useSettingsDialogStore((state) => state.open && state.page === "delete-account");
  const shown = Boolean(useMatch(settingsPath("delete-account"))) || (inDialog && !phone);
  const wasShown = useRef(shown);
  const openSettings = useOpenSettings();

  useEffect(() => {
    if (wasShown.current && !shown) clearDeleteConfirmation();
    wasShown.current = shown;
    if (shown || inSetup || !userId) return undefined;
    const comeBack = () => {
      if (!document.hidden && readDeleteConfirmation(userId)) openSettings("delete-account", { replace: true });
    };
    comeBack();
    document.addEventListener("visibilitychange", comeBack);
    return () => document.removeEventListener("visibilitychange", comeBack);
  }, [shown, inSetup, userId, openSettings]);
}
