import type { MatrixClient } from "matrix-js-sdk";

/**
 * The library asks who was in a room when the last sync ended. For a page that has just started, that is a sync of the page
 * before it; what the homeserver has told that one since, it doesn't tell again. Whoever came in between would stay a
 * stranger.
 */
export function loadPresentMembers(client: MatrixClient): void {
  const loadMembers = client.members.bind(client);
  client.members = (roomId, include, exclude) => loadMembers(roomId, include, exclude);
}
