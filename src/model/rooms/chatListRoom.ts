/** One row of the chat list. */
export interface ChatListRoom {
  roomId: string;
  name: string;
  isDirect: boolean;
  /** The user's notes to self. */
  isSelf: boolean;
  /** The chat of a team of agents. */
  isTeam?: boolean;
  /** The other side of a direct chat, once they have joined. */
  partnerId?: string;
  avatarUrl?: string;
  unreadCount: number;
  /** At least one of the unread messages mentions the user. */
  mentionsMe: boolean;
  /** When the last of them outside of threads was written, and at which event the user's receipt stood then. */
  mentionedAt?: number;
  mentionedPast?: string;
  isMuted: boolean;
  isPinned: boolean;
  isArchived: boolean;
  isMarkedUnread: boolean;
  encrypted: boolean;
  /** When something last happened in the room; the list sorts by it. */
  lastActivity: number;
  lastMessage?: RoomPreview;
}

/** The last message as the chat list shows it. Without text and sender it only says that there are messages. */
export interface RoomPreview {
  text: string;
  sender: string;
  /** As the room calls the sender, so that a row can be drawn before there is a client. */
  senderName?: string;
  timestamp: number;
  msgtype?: string;
  /** Of a file that came with words, which are the text. */
  fileName?: string;
  durationMs?: number;
  call?: CallPreview;
  /** The preview itself, sealed for this device: how encrypted rooms are kept between two starts. */
  sealed?: string;
}

export interface CallPreview {
  /** The newest step of the call: the type of its invite, answer, hang-up or rejection. */
  type: string;
  content: Record<string, unknown>;
}

/** More than a row can show. Others choose these texts, and the whole list has to fit into the device's store. */
export const ROW_TEXT_MAX_CHARS = 400;

export function byPinThenActivity(one: ChatListRoom, other: ChatListRoom): number {
  return Number(other.isPinned) - Number(one.isPinned) || other.lastActivity - one.lastActivity;
}

/** What the colour of a chat's picture goes by: a person has the same one everywhere. */
export const colorSeedOf = ({ roomId, partnerId }: Pick<ChatListRoom, "roomId" | "partnerId">): string =>
  partnerId ?? roomId;

export const isUnread = (room: ChatListRoom): boolean => room.unreadCount > 0 || room.isMarkedUnread;

/** What a row says and remembers of unread mentions. */
export type MentionMark = Pick<ChatListRoom, "mentionsMe" | "mentionedAt" | "mentionedPast">;
