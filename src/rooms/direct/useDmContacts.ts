import { ClientEvent, EventType, type MatrixClient, type MatrixEvent } from "matrix-js-sdk";
import { useEffect, useReducer } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { profileNameCacheFor, requestProfileName } from "../../app/client/memberNames.ts";
import type { ChatListRoom } from "../list/chatListRoom.ts";
import { useRoomsStore } from "../list/roomsStore.ts";
import { matchingPeople, type Person, readPerson } from "../person.ts";
import { readDirectChats } from "./directChats.ts";
import { isJoined } from "./findDirectChats.ts";

export interface DmContact extends Person {
  /** Otherwise `name` is the short ID. */
  named: boolean;
  lastActive: number;
}

/** Those with whom the user has a direct chat, newest activity first. */
export function useDmContacts(query: string): DmContact[] {
  const rows = useRoomsStore((state) => state.rooms);
  const [, readAgain] = useReducer((count: number) => count + 1, 0);
  const client = getClient();
  const contacts = client ? listContacts(client, rows) : [];

  useEffect(() => {
    const onAccountData = (event: MatrixEvent) => event.getType() === EventType.Direct && readAgain();
    client?.on(ClientEvent.AccountData, onAccountData);
    return () => void client?.off(ClientEvent.AccountData, onAccountData);
  }, [client]);

  useEffect(() => {
    if (!client) return;
    const { names } = profileNameCacheFor(client);
    for (const { userId } of contacts.filter(({ userId, named }) => !named && !names.has(userId))) {
      void requestProfileName(client, userId).then(() => names.has(userId) && readAgain());
    }
  });

  return matchingPeople(contacts, query);
}

function listContacts(client: MatrixClient, rows: Readonly<Record<string, ChatListRoom>>): DmContact[] {
  const contacts = [...readDirectChats(client)].flatMap(([userId, roomIds]) => {
    const room = roomIds.flatMap((roomId) => client.getRoom(roomId) ?? []).find(isJoined);
    if (!room || userId === room.myUserId) return [];
    const member = room.getMember(userId);
    const user = client.getUser(userId);
    const names = [member?.name, user?.displayName, profileNameCacheFor(client).names.get(userId)];
    const name = names.find((name) => name && name !== userId);
    return {
      ...readPerson(userId, name, member?.getMxcAvatarUrl() ?? user?.avatarUrl),
      named: Boolean(name),
      lastActive: rows[room.roomId]?.lastActivity ?? 0,
    };
  });
  return contacts.toSorted((one, other) => other.lastActive - one.lastActive);
}
