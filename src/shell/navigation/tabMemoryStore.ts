import { useEffect } from "react";
import { useLocation } from "react-router";
import { create } from "zustand";
import { locationToRemember, type Tab, tabForPath } from "./tabs.ts";

interface TabMemoryState {
  last: Partial<Record<Tab, string>>;
  remember(tab: Tab, location: string): void;
  forget(): void;
}

/** Where the user was last in each tab. */
export const useTabMemoryStore = create<TabMemoryState>((set) => ({
  last: {},
  remember: (tab, location) => set((state) => ({ last: { ...state.last, [tab]: location } })),
  forget: () => set({ last: {} }),
}));

export function useRememberTabLocation(): void {
  const { pathname, search } = useLocation();
  // What an earlier user left goes first.
  useEffect(() => useTabMemoryStore.getState().forget(), []);
  useEffect(() => {
    const tab = tabForPath(pathname);
    if (tab) useTabMemoryStore.getState().remember(tab, locationToRemember(pathname, search));
  }, [pathname, search]);
}
