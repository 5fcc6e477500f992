import { useEffect } from "react";
import { create } from "zustand";

type SheetName =
  | "phone-signin"
  | "scan-signin"
  | "phone-signin-follow-on"
  | "allow-computer"
  | "device-approval"
  | "backup-offer"
  | "onboarding-tip";

/** The sheets that now ask the user something; less urgent questions wait. A name may stand here more than once. */
export const useOpenSheetsStore = create<{ open: SheetName[] }>(() => ({ open: [] }));

function addMark(name: SheetName): void {
  useOpenSheetsStore.setState(({ open }) => ({ open: [...open, name] }));
}

export function clearSheetOpenMark(name: SheetName): void {
  const { open } = useOpenSheetsStore.getState();
  const index = open.indexOf(name);
  if (index >= 0) useOpenSheetsStore.setState({ open: open.toSpliced(index, 1) });
}

export function markSheetOpenFor(name: SheetName, milliseconds: number): void {
  addMark(name);
  setTimeout(() => clearSheetOpenMark(name), milliseconds);
}

export function useSheetOpenMark(name: SheetName, open: boolean): void {
  useEffect(() => {
    if (!open) return undefined;
    addMark(name);
    return () => clearSheetOpenMark(name);
  }, [name, open]);
}
