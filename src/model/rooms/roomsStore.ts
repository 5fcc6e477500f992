import { create } from "zustand";
import { withoutKey } from "../../app/values/withoutKey.ts";
import type { ChatListRoom } from "./chatListRoom.ts";

interface RoomsState {
  /** By room ID. */
  rooms: Readonly<Record<string, ChatListRoom>>;
  /** The list is the copy kept on this device; the client has not confirmed it yet. */
  fromDevice: boolean;
  /** The list has been built from the client's rooms: when it is empty, there are no chats. */
  built: boolean;
  /** Changes a room that is in the list; a room that isn't stays out of it. */
  updateRoom(roomId: string, changes: Partial<ChatListRoom>): void;
  removeRoom(roomId: string): void;
  /** Newest activity first. */
  getRooms(): ChatListRoom[];
  getRoom(roomId: string): ChatListRoom | undefined;
}

/** The chat list. The builder of the list writes it from the client's rooms; everything else reads it. */
export const useRoomsStore = create<RoomsState>()((set, get) => ({
  rooms: {},
  fromDevice: false,
  built: false,
  updateRoom: (roomId, changes) =>
    set(({ rooms }) => {
      const room = rooms[roomId];
      return { rooms: room ? { ...rooms, [roomId]: { ...room, ...changes } } : { ...rooms } };
    }),
  removeRoom: (roomId) => set(({ rooms }) => ({ rooms: withoutKey(rooms, roomId) })),
  getRooms: () => Object.values(get().rooms).toSorted((one, other) => other.lastActivity - one.lastActivity),
  getRoom: (roomId) => get().rooms[roomId],
}));

const lists = new WeakMap<RoomsState["rooms"], readonly ChatListRoom[]>();

/** The rows, in no order. Made once for each change: several views go through them at every message. */
export function allRooms({ rooms }: Pick<RoomsState, "rooms">): readonly ChatListRoom[] {
  const list = lists.get(rooms) ?? Object.values(rooms);
  lists.set(rooms, list);
  return list;
}

/** One row of the chat list; the view follows that row only. */
export function useChatListRoom(roomId: string | null | undefined): ChatListRoom | undefined {
  return useRoomsStore((state) => (roomId ? state.rooms[roomId] : undefined));
}
