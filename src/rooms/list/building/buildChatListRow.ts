/*
 * Builds the chat list's row for one room out of what the client holds at this moment. Decryption,
 * edit targets and missing unread counts are started on the way but not waited for, so a row may
 * first come out incomplete and be built again when the room is touched. The row before this one
 * and a read that is still pending feed into the result, as does a kept row, which can hold back
 * changes to the count and mentions.
 */
import type { MatrixClient, MatrixEvent, Room } from "matrix-js-sdk";
import { cutText } from "../../../app/values/cutText.ts";
import { isNotifyingEvent } from "../../../model/alerts/isNotifyingEvent.ts";
import { type ChatListRoom, ROW_TEXT_MAX_CHARS } from "../../../model/rooms/chatListRoom.ts";
import { isMadeByAnother } from "../../../model/rooms/findDirectChats.ts";
import { isDirectChat } from "../../../model/rooms/isDirectChat.ts";
import { partnerIdOf, partnerOf } from "../../../model/rooms/partnerOf.ts";
import { readPlace } from "../../../model/rooms/readPoint.ts";
import { touchRoom } from "../../../model/rooms/touchedRooms.ts";
import { getRoomTeam } from "../../../model/teams/roomTeam.ts";
import { translate } from "../../../text/translate.ts";
import { isNotesToSelfRoom, notesToSelfTitle } from "../../notesToSelf.ts";
import type { PendingRead } from "../../readState/pendingReads.ts";
import { isBeingRead } from "../../readState/roomBeingRead.ts";
import { getRoomFlags } from "../../roomFlags.ts";
import { heldByKeptRow, heldMentions } from "../kept/keptRows.ts";
import { loadMissingEditTarget } from "../previews/editTargets.ts";
import { pickPreviewEvent } from "../previews/pickPreviewEvent.ts";
import { previewOf } from "../previews/previewOf.ts";
import { lastActivityTs } from "./lastActivity.ts";
import { loadMissingUnread } from "./missingUnread.ts";
import { unreadCountOf, unreadMentions } from "./unreadCount.ts";

/** The row of a room that the user is in. What it lacks is sent for, and touches the room when it comes. */
export function buildChatListRow(
  client: MatrixClient,
  room: Room,
  before: ChatListRoom | undefined,
  pendingRead: PendingRead | undefined,
): ChatListRoom {
  const me = room.myUserId;
  const encrypted = room.hasEncryptionStateEvent();
  if (encrypted) decryptWhatTheRowShows(client, room);
  loadMissingEditTarget(client, room);

  const notifies = (event: MatrixEvent) => isNotifyingEvent(client, event, me, room);
  const lastActivity = lastActivityTs(room.getLiveTimeline().getEvents(), me, notifies, before?.lastActivity);
  // Once the user has read on, the mentions held by a kept row no longer apply, and the hold on
  // the row's state is told of it too.
  const hasReadSince = pendingRead !== undefined || isBeingRead(room.roomId);
  const state = heldByKeptRow(
    room.roomId,
    getRoomFlags(client, room),
    () => unreadCountOf(client, room, pendingRead),
    hasReadSince,
  );
  // Takes the count after the hold, the same one that the row shows.
  loadMissingUnread(client, room, state.unreadCount);
  // Runs only when the row has unread messages. Held mentions go first, and the others are looked
  // up where none are held.
  const findMentions = () =>
    (!hasReadSince && heldMentions(room.roomId)) || unreadMentions(client, room, before, pendingRead);
  return {
    roomId: room.roomId,
    ...faceOf(client, room),
    ...state,
    ...(state.unreadCount > 0 ? findMentions() : { mentionsMe: false }),
    encrypted,
    lastActivity,
    lastMessage: previewOf(client, room, before, lastActivity),
  };
}

function faceOf(client: MatrixClient, room: Room) {
  const isDirect = isDirectChat(room);
  const isSelf = isDirect && isNotesToSelfRoom(client, room);
  const partner = isDirect ? partnerOf(room) : undefined;
  // In order of preference: the room's own picture, then the partner's, and in notes to self the
  // user's own. The first usable one wins.
  const pictures: unknown[] = [room.getMxcAvatarUrl(), partner?.getMxcAvatarUrl()];
  if (isSelf) pictures.push(room.getMember(room.myUserId)?.getMxcAvatarUrl(), client.getUser(room.myUserId)?.avatarUrl);
  // Typed as unknown because it comes out of room data: anything but a filled string gets the
  // placeholder name further down.
  const name: unknown = isSelf ? notesToSelfTitle(client) : isDirect ? room.name : groupNameOf(room);
  return {
    name:
      typeof name === "string" && name ? cutText(name, ROW_TEXT_MAX_CHARS) : translate("shared.previews.unnamedChat"),
    isDirect,
    isSelf,
    isTeam: !isDirect && getRoomTeam(room) !== undefined,
    partnerId: isDirect ? partnerIdOf(room) : undefined,
    avatarUrl: pictures.find(isMediaUri),
  };
}

/** Somebody else's group of two without a name would read as the direct chat wherever one picks a chat. */
function groupNameOf(room: Room): string {
  // A nameless group of two is called after its other member. If that is Ana and she made it, the
  // row says that it is a group with Ana. With three members, or a name of its own, it keeps the
  // room's name.
  const other = room.getJoinedMemberCount() === 2 ? partnerOf(room) : undefined;
  const passesAsDirect = other?.name === room.name && isMadeByAnother(room, other.userId);
  return passesAsDirect ? translate("shared.roomNames.groupWith", { name: room.name }) : room.name;
}

/**
 * An address that is too long is refused, not cut like a name, since a shortened one would no
 * longer lead to the picture.
 */
function isMediaUri(value: unknown): value is string {
  return typeof value === "string" && value.startsWith("mxc://") && value.length <= ROW_TEXT_MAX_CHARS;
}

/** By itself the client decrypts only from a receipt on, and only the very last event where it finds none. */
function decryptWhatTheRowShows(client: MatrixClient, room: Room): void {
  const events = room.getLiveTimeline().getEvents();
  const preview = pickPreviewEvent(events, client);
  // Starts at the first unread event, or at the previewed one if that is older. With ten events,
  // read up to index 6 and previewed at 4, it takes 4 to 9; without a preview, 7 to 9.
  const from = Math.min(readPlace(room).index + 1, preview ? events.lastIndexOf(preview) : events.length);
  // The edit of the previewed message goes first, as its text is what the row shows, then the
  // newest events before the older ones.
  for (const event of [preview?.replacingEvent(), ...events.slice(from).toReversed()]) {
    // An event already decrypted, or being decrypted, is passed over, so the rebuild that the
    // touch leads to doesn't start the same work again.
    if (event?.shouldAttemptDecryption()) void client.decryptEventIfNeeded(event).then(() => touchRoom(room.roomId));
  }
}
