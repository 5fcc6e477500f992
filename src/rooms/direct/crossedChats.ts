import { KnownMembership, type MatrixClient, type Room } from "matrix-js-sdk";
import { pause } from "../../app/waiting/pause.ts";
import { askMembershipOf, isJoined } from "../../model/rooms/findDirectChats.ts";
import { isMadeByMeFor, isMadeForMeBy } from "../../model/rooms/pendingInvitee.ts";
import { isUsed, leaveUnlessUsed } from "./duplicateChats.ts";

/*
 * Two people can open a chat for each other at the same moment, and then both accept. Neither may leave the chat that the
 * other has gone into, and the sync tells both too late. So whoever made the chat with the lower ID chooses, and the other
 * waits for that. Each first joins and then looks, so at least one of them sees the other.
 */

const CHOICE_LIMIT_MS = 5000;
const LOOK_AGAIN_MS = 250;

/** The chat that the user has made for the one whose invitation this is. */
export function findCrossedChat(client: MatrixClient, invitation: Room, partner: string): Room | undefined {
  if (!isMadeForMeBy(invitation, partner)) return undefined;
  return client.getRooms().find((room) => isJoined(room) && isMadeByMeFor(room, partner));
}

/** Once the user has joined the other's chat: gives the one that both stay in, and leaves the other where nobody wrote. */
export async function keepOneOfCrossed(
  client: MatrixClient,
  partner: string,
  theirs: string,
  mine: string,
): Promise<string> {
  try {
    const kept = await (mine < theirs ? choose : follow)(client, partner, theirs, mine);
    if (kept) await leaveUnlessUsed(client, partner, kept === mine ? theirs : mine);
    return kept ?? theirs;
  } catch (error) {
    // Who can't look leaves nothing: in both chats, no word is lost.
    console.warn("[oneDirectChat] Couldn't settle on one of two chats:", error);
    return theirs;
  }
}

export async function isIn(client: MatrixClient, roomId: string, userId: string): Promise<boolean> {
  return (await askMembershipOf(client, roomId, userId)) === KnownMembership.Join;
}

async function choose(client: MatrixClient, partner: string, theirs: string, mine: string): Promise<string> {
  return (await isIn(client, mine, partner)) ? mine : theirs;
}

/** Nothing when the other stays in both, as they do where something was written: then nobody leaves either. */
async function follow(
  client: MatrixClient,
  partner: string,
  theirs: string,
  mine: string,
): Promise<string | undefined> {
  for (const end = Date.now() + CHOICE_LIMIT_MS; Date.now() < end; await pause(LOOK_AGAIN_MS)) {
    if (!(await isIn(client, mine, partner))) return theirs;
    if (!(await isIn(client, theirs, partner))) return mine;
    if ((await isUsed(client, mine)) && (await isUsed(client, theirs))) return undefined;
  }
  return undefined;
}
