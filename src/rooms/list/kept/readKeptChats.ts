import { isRecord } from "../../../app/values/isRecord.ts";
import { withoutEmptyFields } from "../../../app/values/withoutEmptyFields.ts";
import type { ChatListRoom, RoomPreview } from "../../../model/rooms/chatListRoom.ts";

const textOf = (value: unknown) => (typeof value === "string" ? value : undefined);
const numberOf = (value: unknown) => (typeof value === "number" && value >= 0 ? value : undefined);

/** The rows of a kept list. A field of the wrong type counts as absent; a row without ID and name is none. */
export function readKeptChats(kept: unknown): ChatListRoom[] {
  return Array.isArray(kept) ? kept.flatMap((row) => readRow(row) ?? []) : [];
}

export function readPreview(kept: unknown): RoomPreview | undefined {
  if (!isRecord(kept)) return undefined;
  const { type, content } = isRecord(kept.call) ? kept.call : {};
  return withoutEmptyFields<RoomPreview>({
    text: textOf(kept.text) ?? "",
    sender: textOf(kept.sender) ?? "",
    senderName: textOf(kept.senderName),
    timestamp: numberOf(kept.timestamp) ?? 0,
    msgtype: textOf(kept.msgtype),
    fileName: textOf(kept.fileName),
    durationMs: numberOf(kept.durationMs),
    call: typeof type === "string" && isRecord(content) ? { type, content } : undefined,
    sealed: textOf(kept.sealed),
  });
}

function readRow(kept: unknown): ChatListRoom | undefined {
  if (!isRecord(kept)) return undefined;
  const [roomId, name] = [textOf(kept.roomId), textOf(kept.name)];
  if (!roomId?.startsWith("!") || !name) return undefined;
  return {
    roomId,
    name,
    isDirect: kept.isDirect === true,
    isSelf: kept.isSelf === true,
    isTeam: kept.isTeam === true,
    partnerId: textOf(kept.partnerId),
    avatarUrl: textOf(kept.avatarUrl),
    unreadCount: numberOf(kept.unreadCount) ?? 0,
    mentionsMe: kept.mentionsMe === true,
    mentionedAt: numberOf(kept.mentionedAt),
    mentionedPast: textOf(kept.mentionedPast),
    isMuted: kept.isMuted === true,
    isPinned: kept.isPinned === true,
    isArchived: kept.isArchived === true,
    isMarkedUnread: kept.isMarkedUnread === true,
    encrypted: kept.encrypted === true,
    lastActivity: numberOf(kept.lastActivity) ?? 0,
    lastMessage: readPreview(kept.lastMessage),
  };
}
