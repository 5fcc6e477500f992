/*
 * Gathers the people in the user's joined rooms, loading member lists where they are missing. The
 * hook starts a run when the store is built, and again when the set of rooms or the attempt
 * changes; the run before it is then aborted. People found so far are handed out as it goes, and
 * the last report ends the loading and tells whether any room failed.
 */
import type { MatrixClient, Room } from "matrix-js-sdk";
import { useEffect, useMemo, useState } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { type Person, personOf } from "../../model/people/person.ts";
import { isJoined } from "../../model/rooms/findDirectChats.ts";
import { useRoomsStore } from "../../model/rooms/roomsStore.ts";

/** Reading everybody anew after each of a thousand rooms would hold the page up. */
const SHOW_EVERY_MS = 250;

interface KnownPeople {
  people: readonly Person[];
  loading: boolean;
  failed: boolean;
}

/** The members of the user's rooms, those of the liveliest first. The list grows while members load. */
export function useKnownPeople(attempt: number): KnownPeople {
  const rooms = useRoomsStore((state) => state.rooms);
  const built = useRoomsStore((state) => state.built);
  // Sorted and joined to one string, so that a new message or a changed order of rooms doesn't
  // start the loading anew.
  const roomIds = useMemo(() => Object.keys(rooms).toSorted().join(), [rooms]);
  const [known, setKnown] = useState<KnownPeople>({ people: [], loading: true, failed: false });
  const question = `${attempt} ${roomIds}`;

  useEffect(() => {
    const client = getClient();
    if (!client || !built || !question) return undefined;
    const search = new AbortController();
    void loadPeople(client, search.signal, setKnown);
    // Keeps an old run from taking further rooms or showing its people over those of the new one.
    return () => search.abort();
  }, [built, question]);
  return known;
}

async function loadPeople(
  client: MatrixClient,
  signal: AbortSignal,
  show: (known: KnownPeople) => void,
): Promise<void> {
  const rooms = useRoomsStore
    .getState()
    .getRooms()
    .flatMap(({ roomId }) => client.getRoom(roomId) ?? [])
    .filter(isJoined);
  const queue = rooms.filter((room) => !room.membersLoaded());
  let failed = false;
  // Zero makes the first round show at once whoever is already loaded.
  let shownAt = 0;

  async function work(): Promise<void> {
    for (let room = queue.shift(); room && !signal.aborted; room = queue.shift()) {
      if (Date.now() - shownAt >= SHOW_EVERY_MS) {
        show({ people: peopleIn(rooms), loading: true, failed: false });
        shownAt = Date.now();
      }
      // One room that fails doesn't hold up the others.
      await room.loadMembersIfNeeded().catch(() => (failed = true));
    }
  }
  // Two rooms load at a time. Both workers take from one queue, and as shift runs without a pause,
  // no room is taken twice.
  await Promise.all([work(), work()]);
  if (!signal.aborted) show({ people: peopleIn(rooms), loading: false, failed });
}

function peopleIn(rooms: readonly Room[]): Person[] {
  // Somebody in several rooms keeps the place and name from the first.
  const people = new Map<string, Person>();
  for (const room of rooms) {
    for (const member of room.getJoinedMembers()) {
      if (member.userId !== room.myUserId && !people.has(member.userId)) people.set(member.userId, personOf(member));
    }
  }
  return [...people.values()];
}
