import { byPinThenActivity, type ChatListRoom } from "../../../model/rooms/chatListRoom.ts";
import { translate } from "../../../text/translate.ts";

/** Which chats the list shows. In the archive no folder applies. */
export interface ListView {
  archive: boolean;
  folder?: { name: string; rooms: readonly string[] };
  /** Agents who haven't come to life: the empty chats with them would only be in the way. */
  unreadyAgents?: ReadonlySet<string>;
}

/** A row above the chats. */
export type SpecialRow = "waiting" | "goals" | "notes";

/** A chat, the heading over the next ones, another row, or the free place of one that has gone. */
export type ListEntry =
  | ChatListRoom
  | { heading: string; over: "pinned" | "others" }
  | { row: SpecialRow }
  | { gone: string };

/** The chats of a view in their order. Headings are there only to set pinned chats apart. */
export function arrangeRows(rooms: readonly ChatListRoom[], { archive, folder, unreadyAgents }: ListView): ListEntry[] {
  const isHidden = ({ isDirect, partnerId = "", lastMessage }: ChatListRoom) =>
    isDirect && !lastMessage && unreadyAgents?.has(partnerId);
  const inFolder = folder && !archive ? new Set(folder.rooms) : undefined;
  const listed = rooms
    .filter((room) => room.isArchived === archive && !isHidden(room) && (inFolder?.has(room.roomId) ?? true))
    .toSorted(byPinThenActivity);
  const pinned = listed.filter((room) => room.isPinned);
  if (pinned.length === 0) return listed;
  const others = listed.slice(pinned.length);
  const heading = archive
    ? translate("chats.list.archivedHeading")
    : (folder?.name ?? translate("chats.list.allChats"));
  const first: ListEntry[] = [{ heading: translate("chats.list.pinned"), over: "pinned" }, ...pinned];
  return others.length > 0 ? [...first, { heading, over: "others" }, ...others] : first;
}
