import { useCallback } from "react";
import { type NavigateOptions, useNavigate } from "react-router";
import { useIsMobileLayout } from "../ui/useIsMobileLayout.ts";
import { useSettingsDialogStore } from "./settingsDialogStore.ts";
import { type SettingsPageId, settingsPath } from "./settingsPages.ts";

/** Opens a page of the settings. On a wide window the chat stays open behind it. */
export function useOpenSettings(): (page: SettingsPageId, options?: NavigateOptions) => void {
  const phone = useIsMobileLayout();
  const navigate = useNavigate();
  return useCallback(
    (page, options) => {
      if (phone) void navigate(settingsPath(page), options);
      else useSettingsDialogStore.getState().openDialog(page);
    },
    [phone, navigate],
  );
}
