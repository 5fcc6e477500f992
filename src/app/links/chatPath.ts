/** The in-app path of a chat, aimed at one message of it and, with that, at the message's thread. */
export function chatPath(roomId: string, eventId?: string, threadId?: string): string {
  const query = new URLSearchParams();
  if (eventId) query.set("event", eventId);
  if (eventId && threadId) query.set("thread", threadId);
  return `/chats/${encodeURIComponent(roomId)}?${query}`.replace(/\?$/, "");
}

/** The room of a chat's path. A link may hold anything, also what doesn't decode, and names that every object has. */
export function roomIdOfPath(path: string): string | undefined {
  const segment = /^\/chats\/([^/]+)/.exec(path)?.[1];
  if (!segment) return undefined;
  try {
    const roomId = decodeURIComponent(segment);
    return roomId.startsWith("!") ? roomId : undefined;
  } catch {
    return undefined;
  }
}
