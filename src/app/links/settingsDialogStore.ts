import { create } from "zustand";
import type { SettingsPageId } from "./settingsPages.ts";

interface SettingsDialogState {
  open: boolean;
  page: SettingsPageId;
  /** Opens on the page shown last when none is named. */
  openDialog(page?: SettingsPageId): void;
  setPage(page: SettingsPageId): void;
  close(): void;
  /** Set by a page with unsaved changes: it asks the user, and takes the way out if they agree. */
  askFirst?: (wayOut: () => void) => void;
}

/** The settings as a dialog, in the wide layout. On the phone they are pages of their own. */
export const useSettingsDialogStore = create<SettingsDialogState>()((set) => ({
  open: false,
  page: "notifications",
  openDialog: (page) => set(page === undefined ? { open: true } : { open: true, page }),
  setPage: (page) => set({ page }),
  close: () => set({ open: false }),
}));
