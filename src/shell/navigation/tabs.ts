/** The areas of the signed-in app. An area joins here together with its pages. */
export const TAB_ROOTS = {
  chats: "/chats",
  contacts: "/contacts",
  agents: "/agents",
  settings: "/settings",
} as const;

export type Tab = keyof typeof TAB_ROOTS;

export function tabForPath(path: string): Tab | undefined {
  if (path.startsWith("/chats")) return "chats";
  if (path.startsWith("/contacts") || path.startsWith("/add/")) return "contacts";
  if (path.startsWith("/agents")) return "agents";
  if (path.startsWith("/settings")) return "settings";
  return undefined;
}

/** Where a tap on a tab leads: from inside the tab to its root, else back to where the user left it. */
export function tabTarget(tab: Tab, currentPath: string, remembered: string | undefined): string | undefined {
  const root = TAB_ROOTS[tab];
  if (tabForPath(currentPath) !== tab) return remembered ?? root;
  return currentPath === root ? undefined : root;
}

/** A location as it's remembered: without the event and the thread that it was opened at, so that returning doesn't jump there again. */
export function locationToRemember(path: string, search: string): string {
  const query = new URLSearchParams(search);
  query.delete("event");
  query.delete("thread");
  const rest = query.toString();
  return rest ? `${path}?${rest}` : path;
}
