import { isRecord } from "../values/isRecord.ts";
import { closeTopOverlay } from "./closeStack.ts";
import { AppPlugin } from "./plugins.ts";
import { pressEscape } from "./pressEscape.ts";

const CLOSES_ON_ESCAPE = ["dialog", "alertdialog", "menu", "listbox"].map((role) => `[role="${role}"]`).join();
const TOP_PATHS = ["/", "/chats", "/login"];

/** Whether back leads to the chat list instead of one step back in the history. */
export function backGoesToChats(path: string, canGoBack: boolean): boolean {
  return !canGoBack || path === "/contacts" || path === "/settings" || /^\/chats\/[^/]+$/.test(path);
}

/** Android's back button: closes what lies on top, then leaves the page, then the app. */
export function goBack({ canGoBack }: { canGoBack: boolean }): void {
  const surface = [...document.querySelectorAll(CLOSES_ON_ESCAPE)].at(-1);
  if (surface) return pressEscape(surface);
  if (closeTopOverlay()) return;
  const path = location.pathname;
  if (TOP_PATHS.includes(path)) void AppPlugin.minimizeApp().catch(() => {});
  else if (backGoesToChats(path, canGoBack)) showChats();
  else history.back();
}

/** Replaces the current entry, so that back doesn't return to the page just left. */
function showChats(): void {
  // The router numbers its entries; the rest of the entry's state belongs to the page left.
  const entry: unknown = history.state;
  history.replaceState(isRecord(entry) ? { idx: entry.idx } : null, "", "/chats");
  window.dispatchEvent(new PopStateEvent("popstate", { state: history.state }));
}
