import type { RoomMember } from "matrix-js-sdk";
import { displayNameOrShortId } from "./shortUserId.ts";

/** Somebody as a list of people shows them. */
export interface Person {
  userId: string;
  name: string;
  avatarUrl?: string;
}

export const userIdOf = ({ userId }: Person): string => userId;

/** People write their own names and pictures, and may write anything. */
export function readPerson(userId: string, name: unknown, avatarUrl: unknown): Person {
  return {
    userId,
    name: displayNameOrShortId(typeof name === "string" ? name : undefined, userId),
    avatarUrl: typeof avatarUrl === "string" ? avatarUrl : undefined,
  };
}

export function personOf(member: RoomMember): Person {
  return readPerson(member.userId, member.name, member.getMxcAvatarUrl());
}

/** By name or ID; a blank query leaves nobody out. */
export function matchingPeople<Found extends Person>(people: readonly Found[], query: string): Found[] {
  const wanted = query.trim().toLocaleLowerCase();
  return people.filter(({ name, userId }) => `${name} ${userId}`.toLocaleLowerCase().includes(wanted));
}
