/*
 * Puts one room at a time before `createDMRoom` and checks whether it is taken for the chat with
 * Bo or passed over for a new one. Each case varies who made the room, what its creation event
 * says, whether it is encrypted, how the account lists it and who is in it. The same room also
 * goes through `isDirectChat`, whose answer may differ.
 */
import { createClient, KnownMembership, MatrixEvent, Room } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { isDirectChat } from "../../model/rooms/isDirectChat.ts";
import { createDMRoom } from "./createDMRoom.ts";

const ME = "@me:hs";
const BO = "@bo:hs";
const MO = "@mo:hs";

interface Case {
  creator: string;
  creation?: object;
  /**
   * Leaves out the encryption event, without which `isUnlistedChatWith` turns a room down.
   */
  inClear?: true;
  /** Whose chat the account calls it. */
  listedUnder?: string;
  /** Besides the user. Who isn't named has left, and the device doesn't know. */
  there?: string[];
  /**
   * Apart from the next one on purpose: Bo's unlisted room isn't direct for `isDirectChat`, yet
   * `createDMRoom` still finds it.
   */
  isDirect: boolean;
  isChatWithBo: boolean;
}

/**
 * Whoever makes a room can write this, so it counts by creator: Bo's encrypted room is taken, Mo's
 * is not.
 */
const DIRECT = { is_direct: true };
const ROOMS: Record<string, Case> = {
  "his, direct by its own word": { creator: BO, creation: DIRECT, isDirect: false, isChatWithBo: true },
  "his, direct by its own word and in clear": {
    creator: BO,
    creation: DIRECT,
    inClear: true,
    isDirect: false,
    isChatWithBo: false,
  },
  "a stranger's, direct by its own word": { creator: MO, creation: DIRECT, isDirect: false, isChatWithBo: false },
  "a stranger's, marked for the user": {
    creator: MO,
    creation: { tamsel_pending_invitee: ME },
    isDirect: false,
    isChatWithBo: false,
  },
  "a stranger's, marked for him and listed": {
    creator: MO,
    creation: { tamsel_pending_invitee: BO },
    listedUnder: BO,
    isDirect: false,
    isChatWithBo: false,
  },
  "a stranger's, listed as the chat with that one": {
    creator: MO,
    listedUnder: MO,
    isDirect: false,
    isChatWithBo: false,
  },
  "somebody else's, listed as the chat with him": {
    creator: MO,
    inClear: true,
    listedUnder: BO,
    isDirect: true,
    isChatWithBo: true,
  },
  "the user's, marked for him, who has left it to another": {
    creator: ME,
    creation: { tamsel_pending_invitee: BO },
    there: [MO],
    isDirect: false,
    isChatWithBo: false,
  },
  "his, listed under each of those in it": {
    creator: BO,
    listedUnder: BO,
    there: [BO, MO],
    isDirect: false,
    isChatWithBo: false,
  },
  "his, marked for the user, and he has brought somebody in": {
    creator: BO,
    creation: { tamsel_pending_invitee: ME },
    there: [BO, MO],
    isDirect: false,
    isChatWithBo: false,
  },
};

/**
 * Type and state key both go into the event ID, so that the member events of one room stay
 * distinct.
 */
const state = (type: string, sender: string, content: object, state_key = "") =>
  new MatrixEvent({ type, sender, content, state_key, room_id: "!room", event_id: `$${type}${state_key}` });

test.each(Object.entries(ROOMS))("for the first words to somebody, %s", async (_, one) => {
  const client = createClient({ baseUrl: "http://localhost", userId: ME });
  const room = new Room("!room", client, ME);
  // Bo is there unless the case says otherwise. With `[MO]` the room holds the user and Mo, and no
  // member event for Bo at all.
  const there = [ME, ...(one.there ?? [BO])];
  room.currentState.setStateEvents([
    state("m.room.create", one.creator, one.creation ?? {}),
    ...there.map((userId) => state("m.room.member", userId, { membership: "join" }, userId)),
    ...(one.inClear ? [] : [state("m.room.encryption", one.creator, { algorithm: "m.megolm.v1.aes-sha2" })]),
  ]);
  room.updateMyMembership(KnownMembership.Join);
  client.store.storeRoom(room);
  // Listed rooms are tried first, by `takeUpOneOf`, which doesn't ask for the room's own word that
  // it is direct.
  if (one.listedUnder) {
    const content = { [one.listedUnder]: ["!room"] };
    client.store.storeAccountDataEvents([new MatrixEvent({ type: "m.direct", content })]);
  }
  // This client is never started, so no real sync would come to end a wait for the first one.
  vi.spyOn(client, "isInitialSyncComplete").mockReturnValue(true);
  vi.spyOn(client, "members").mockResolvedValue({});
  vi.spyOn(client, "createRoom").mockResolvedValue({ room_id: "!new" });

  expect(isDirectChat(room)).toBe(one.isDirect);
  const { roomId } = await createDMRoom({ client, userId: BO });
  // "!new" can come only from the stubbed `createRoom`, so the ID tells a chat that was found from
  // one that was made.
  expect(roomId).toBe(one.isChatWithBo ? "!room" : "!new");
});
