import { KnownMembership, type Room } from "matrix-js-sdk";
import { guessIdentity } from "./guessIdentity.ts";

/** The agent that the user is alone with in a room. */
export function getSoleAgentMember(
  room: Room | null | undefined,
  ownUserId: string | null | undefined,
): string | undefined {
  // Members load late: only the count tells a chat of two from a group of which one other is known yet.
  if (!room || !ownUserId || room.getJoinedMemberCount() !== 2) return undefined;
  if (room.getMyMembership() !== KnownMembership.Join) return undefined;
  const others = room.getJoinedMembers().filter(({ userId }) => userId !== ownUserId);
  const [other] = others;
  return other && others.length === 1 && guessIdentity(other.userId).kind === "agent" ? other.userId : undefined;
}
