import type { ISyncResponse, MatrixClient } from "matrix-js-sdk";

/*
 * How many messages of a room the server counts as unread, its threads left out. The library keeps that for rooms in clear
 * only; in encrypted ones it counts what it has loaded, and a sync brings the last few messages of many.
 */
const unreadCounts = new Map<string, number>();

type JoinedRooms = Partial<ISyncResponse["rooms"]["join"]>;

export const serverUnreadCount = (roomId: string): number => unreadCounts.get(roomId) ?? 0;

export function noteServerCounts(rooms: JoinedRooms | undefined): void {
  for (const [roomId, room] of Object.entries(rooms ?? {})) {
    const count: unknown = room?.unread_notifications?.notification_count;
    if (typeof count === "number") unreadCounts.set(roomId, count);
  }
}

/** Reads the counts of each answer before the client tells anybody what else is in it. */
export function followServerCounts(client: MatrixClient): void {
  const request = client.http.authedRequest.bind(client.http);
  client.http.authedRequest = async <Answer>(...args: Parameters<typeof request>): Promise<Answer> => {
    const answer = await request<Answer>(...args);
    if (args[1] === "/sync") noteServerCounts((answer as ISyncResponse).rooms?.join);
    return answer;
  };
}
