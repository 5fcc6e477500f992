/*
 * Reads a room's joined members from the client at the moment of the call, or none without a
 * client or room.
 */
import { getClient } from "../../../app/client/clientState.ts";
import { type Person, personOf } from "../../../rooms/person.ts";

/** By name. */
export function joinedMembers(roomId: string): Person[] {
  const members = getClient()?.getRoom(roomId)?.getJoinedMembers() ?? [];
  return members.map(personOf).toSorted((one, other) => one.name.localeCompare(other.name));
}
