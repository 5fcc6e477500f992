import { useEffect, useRef } from "react";
import { NavigationType, useLocation, useNavigationType } from "react-router";
import { create } from "zustand";
import { locationToRemember, TAB_ROOTS, type Tab, tabForPath } from "./tabs.ts";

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
  const replaced = useNavigationType() === NavigationType.Replace;
  const shown = useRef<Tab>(undefined);
  // What an earlier user left goes first.
  useEffect(() => useTabMemoryStore.getState().forget(), []);
  useEffect(() => {
    const { remember } = useTabMemoryStore.getState();
    const tab = tabForPath(pathname);
    const before = shown.current;
    shown.current = tab;
    // A page that gives its place to one of another tab is over, such as the form that a team was made with.
    if (replaced && before && before !== tab) remember(before, TAB_ROOTS[before]);
    if (tab) remember(tab, locationToRemember(pathname, search));
  }, [pathname, search, replaced]);
}
