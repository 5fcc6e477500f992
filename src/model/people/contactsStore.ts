/*
 * Derives the user's contacts from the direct chats listed in the account data and publishes them
 * in a store. The sync hook starts a watcher once the session has its rooms; the watcher loads the
 * list at once and again after events that may change it. Each load builds a fresh map, then puts
 * back the earlier objects, or the whole earlier map, where nothing differs, so that subscribers
 * can compare by reference. Stopping the watcher resets the store.
 */
import { ClientEvent, EventType, type MatrixClient, type MatrixEvent, RoomEvent, RoomStateEvent } from "matrix-js-sdk";
import { useEffect } from "react";
import { create } from "zustand";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { type DirectChats, isListedAsDirect, readDirectChats } from "../rooms/directChats.ts";
import { isJoined, isStillChatWith } from "../rooms/findDirectChats.ts";
import { type ContactEntry, readContactEntry } from "./contactEntry.ts";

interface ContactsState {
  /** Until the client has its rooms, nobody can be told from a stranger. */
  loaded: boolean;
  /**
   * By user ID: everybody else with whom the account lists a direct chat that the user is in. A contact that has not
   * changed stays the same object.
   */
  contacts: ReadonlyMap<string, ContactEntry>;
  /** Also those that the user has left. */
  directChats: DirectChats;
}

export const useContactsStore = create<ContactsState>()(() => ({
  loaded: false,
  contacts: new Map(),
  directChats: new Map(),
}));

/** Keeps the contacts in step with the client. */
export function useContactsSync(): void {
  const hasRooms = useSessionStore((state) => state.cryptoReady);
  useEffect(() => {
    const client = getClient();
    return hasRooms && client ? watchContacts(client) : undefined;
  }, [hasRooms]);
}

const NEWS_OF_A_ROOM = [ClientEvent.Room, ClientEvent.DeleteRoom, RoomEvent.MyMembership] as const;

function watchContacts(client: MatrixClient): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  // One sync can bring hundreds of changes.
  const loadSoon = () => {
    // Only the first event sets the timer; those that come while it is pending find it set and add
    // nothing, so 300 events in one go cause one load. It is cleared before loading, so that later
    // events can set it again.
    timer ??= setTimeout(() => {
      timer = undefined;
      loadContactList(client);
    });
  };
  const onAccountData = (event: MatrixEvent) => event.getType() === EventType.Direct && loadSoon();
  // Members change in all kinds of rooms; only those in a listed direct chat can alter a contact.
  const onMember = (event: MatrixEvent) => isListedAsDirect(client, event.getRoomId() ?? "") && loadSoon();

  for (const news of NEWS_OF_A_ROOM) client.on(news, loadSoon);
  client.on(ClientEvent.AccountData, onAccountData).on(RoomStateEvent.Members, onMember);
  // The listeners are in place by now, so changes after this first reading are noticed.
  loadContactList(client);
  return () => {
    // A pending load would otherwise run after the reset below and fill the store again from the
    // old client.
    clearTimeout(timer);
    for (const news of NEWS_OF_A_ROOM) client.off(news, loadSoon);
    client.off(ClientEvent.AccountData, onAccountData).off(RoomStateEvent.Members, onMember);
    useContactsStore.setState(useContactsStore.getInitialState());
  };
}

function loadContactList(client: MatrixClient): void {
  const before = useContactsStore.getState().contacts;
  const directChats = readDirectChats(client);
  const contacts = new Map<string, ContactEntry>();
  for (const [userId, roomIds] of directChats) {
    const contact = readContact(client, userId, roomIds);
    const known = before.get(userId);
    // Keeps the old object if name and picture are equal. Listed users for whom no contact can be
    // read are left out here but stay in `directChats`.
    if (contact) contacts.set(userId, known && isSame(known, contact) ? known : contact);
  }
  // Equal sizes alone don't prove equality: if one contact goes and another comes, 5 stays 5, but
  // the newcomer isn't found in `before`. With equal sizes and every object identical, the old map
  // can stay.
  const changed = contacts.size !== before.size || [...contacts.values()].some((one) => before.get(one.userId) !== one);
  useContactsStore.setState({ loaded: true, directChats, contacts: changed ? contacts : before });
}

function readContact(client: MatrixClient, userId: string, roomIds: readonly string[]): ContactEntry | undefined {
  const rooms = roomIds.flatMap((roomId) => client.getRoom(roomId) ?? []);
  // The first listed room that passes both checks supplies the name and picture; rooms the client
  // doesn't know have been dropped above.
  const room = rooms.find((room) => isJoined(room) && isStillChatWith(room, userId));
  if (!room || userId === room.myUserId) return undefined;
  const member = room.getMember(userId);
  const user = client.getUser(userId);
  // A name that merely repeats the user ID counts as none, so the account's name gets its chance
  // before `readContactEntry` falls back to the ID.
  const name = [member?.name, user?.displayName].find((name) => name && name !== userId);
  return readContactEntry(userId, name, member?.getMxcAvatarUrl() ?? user?.avatarUrl);
}

function isSame(one: ContactEntry, other: ContactEntry): boolean {
  return one.displayName === other.displayName && one.avatarUrl === other.avatarUrl;
}
