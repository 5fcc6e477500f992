/*
 * Gives the function that opens a tab, at its root or where the user left it.
 */
import { useLocation, useNavigate } from "react-router";
import { useTabMemoryStore } from "./tabMemoryStore.ts";
import { type Tab, tabTarget } from "./tabs.ts";

export function useGoToTab(): (tab: Tab) => void {
  const navigate = useNavigate();
  const { pathname } = useLocation();
  return (tab) => {
    // Read at the press and not subscribed to, so a newly remembered location doesn't render the
    // caller again.
    const target = tabTarget(tab, pathname, useTabMemoryStore.getState().last[tab]);
    if (target) void navigate(target, { state: { comesBack: true } });
  };
}
