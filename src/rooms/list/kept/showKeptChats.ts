import { isNativeApp } from "../../../app/platform.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { readKeptData } from "../../../app/storage/keptUserData.ts";
import { pause } from "../../../app/waiting/pause.ts";
import { byPinThenActivity, type ChatListRoom } from "../../../model/rooms/chatListRoom.ts";
import { useRoomsStore } from "../../../model/rooms/roomsStore.ts";
import { restoreNativePendingReads, withPendingReads } from "../../readState/pendingReads.ts";
import { holdKeptRows } from "./keptRows.ts";
import { readKeptChats } from "./readKeptChats.ts";
import { openPreview } from "./sealedPreviews.ts";

const NATIVE_WAIT_MS = 500;
/** The rows in sight get their words before the rest of a long list is worked through. */
const OPENED_FIRST = 30;

const isSignedIn = (userId: string) => useSessionStore.getState().userId === userId;

/** Shows the chats as they were last time, before there is a client. In a browser they are there when this returns. */
export async function showKeptChats(userId: string): Promise<void> {
  if (isNativeApp()) await Promise.race([restoreNativePendingReads(userId), pause(NATIVE_WAIT_MS)]);
  const { built, fromDevice } = useRoomsStore.getState();
  if (built || fromDevice || !isSignedIn(userId)) return;
  const rows = withPendingReads(userId, readKeptChats(readKeptData("chats", userId)));
  if (rows.length === 0) return;
  holdKeptRows(rows);
  useRoomsStore.setState({ rooms: Object.fromEntries(rows.map((row) => [row.roomId, row])), fromDevice: true });

  const sealed = rows.filter((row) => row.lastMessage?.sealed).toSorted(byPinThenActivity);
  await unsealKeptPreviews(userId, sealed.slice(0, OPENED_FIRST));
  await unsealKeptPreviews(userId, sealed.slice(OPENED_FIRST));
}

async function unsealKeptPreviews(userId: string, rows: readonly ChatListRoom[]): Promise<void> {
  const opened = await Promise.all(rows.map((row) => openPreview(userId, row.lastMessage?.sealed ?? "")));
  const { rooms } = useRoomsStore.getState();
  const changed = rows.flatMap(({ roomId, lastMessage: kept }, place) => {
    const [row, lastMessage] = [rooms[roomId], opened[place]];
    // What the client has said meanwhile is newer.
    return row && lastMessage && row.lastMessage === kept ? [[roomId, { ...row, lastMessage }] as const] : [];
  });
  if (changed.length > 0 && isSignedIn(userId)) {
    useRoomsStore.setState({ rooms: { ...rooms, ...Object.fromEntries(changed) } });
  }
}
