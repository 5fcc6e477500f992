/*
 * Gives a room's joined members by name to a component, leaving out other memberships, and filters
 * and sorts again only when useRoomMembers returns a different array.
 */
import { KnownMembership } from "matrix-js-sdk";
import { useMemo } from "react";
import { type Person, personOf } from "../../../model/people/person.ts";
import { useRoomMembers } from "../../../model/people/useRoomMembers.ts";

/** By name. */
export function useJoinedMembers(roomId: string): Person[] {
  const members = useRoomMembers(roomId);
  return useMemo(() => {
    const joined = members.filter(({ membership }) => membership === KnownMembership.Join);
    return joined.map(personOf).toSorted((one, other) => one.name.localeCompare(other.name));
  }, [members]);
}
