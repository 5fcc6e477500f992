import { create } from "zustand";

interface SettingsDialogState {
  open: boolean;
  page: string;
  /** Opens on the page shown last when none is named. */
  openDialog(page?: string): void;
  setPage(page: string): void;
  close(): void;
}

/** The settings as a dialog, in the wide layout. On the phone they are pages of their own. */
export const useSettingsDialogStore = create<SettingsDialogState>()((set) => ({
  open: false,
  page: "notifications",
  openDialog: (page) => set(page === undefined ? { open: true } : { open: true, page }),
  setPage: (page) => set({ page }),
  close: () => set({ open: false }),
}));
