const TRIAL_HOSTS = ["localhost", "127.0.0.1"];

/** Switches in the address that force a state of the screen work only where the app is tried out. */
export function isDevOrPreviewHost(host = location.hostname): boolean {
  return TRIAL_HOSTS.some((trial) => host === trial || host.endsWith(`.${trial}`));
}

/** Whether the query asks for the chats page as somebody without chats sees it. */
export function forcesEmptyChats(query: string): boolean {
  return new URLSearchParams(query).get("force-empty") === "1" && isDevOrPreviewHost();
}
