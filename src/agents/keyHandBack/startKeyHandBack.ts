import {
  KnownMembership,
  type MatrixClient,
  type MatrixEvent,
  MatrixEventEvent,
  type Room,
  RoomEvent,
} from "matrix-js-sdk";
import { sendOrCancel } from "../../app/client/sending/pendingEvents.ts";
import { findEarlierKeyReply, isKeyRequest, type KeyReply } from "./keyReplies.ts";
import { searchRoomForKeyReply } from "./searchRoomForKeyReply.ts";

const KEY_HANDBACK_MAX_AGE_MS = 15 * 60_000;
const LOOK_AGAIN_MS = 30_000;
const EVENTS_AT_START = 50;

/** By event ID, for as long as the page lives. */
const handledKeyRequests = new Set<string>();
/** Those that are worth another look. They outlast a watch, since a new agent begins another. */
const unanswered = new Set<MatrixEvent>();

/**
 * An agent that was installed anew asks for its keys, and gets back what stands in its room already. Nobody is asked, so
 * nothing goes to anybody who couldn't read it there before. The answer ends the watch.
 */
export function startKeyHandBack(client: MatrixClient, agentIds: ReadonlySet<string>): () => void {
  /** Called for every event of every room: already the sender tells almost all apart. */
  function look(event: MatrixEvent): void {
    if (!agentIds.has(event.getSender() ?? "") || isOld(event)) return;
    if (isKeyRequest(event)) void answer(event);
  }

  async function answer(request: MatrixEvent): Promise<void> {
    if (!(await handBack(client, request))) unanswered.add(request);
  }

  function lookAgain(): void {
    const requests = [...unanswered];
    unanswered.clear();
    requests.forEach(look);
  }

  client.on(RoomEvent.Timeline, look).on(MatrixEventEvent.Decrypted, look);
  const timer = setInterval(lookAgain, LOOK_AGAIN_MS);
  for (const room of client.getRooms()) {
    if (room.getMyMembership() !== KnownMembership.Join) continue;
    for (const event of room.getLiveTimeline().getEvents().slice(-EVENTS_AT_START)) {
      if (!agentIds.has(event.getSender() ?? "") || isOld(event)) continue;
      look(event);
      // Once it can be read, the listener gets it.
      void client.decryptEventIfNeeded(event);
    }
  }
  return () => {
    client.off(RoomEvent.Timeline, look).off(MatrixEventEvent.Decrypted, look);
    clearInterval(timer);
  };
}

const isOld = (event: MatrixEvent): boolean => Date.now() - event.getTs() > KEY_HANDBACK_MAX_AGE_MS;

/** False when it is worth another look later. */
async function handBack(client: MatrixClient, request: MatrixEvent): Promise<boolean> {
  const id = request.getId();
  const room = client.getRoom(request.getRoomId());
  if (!id || !room?.hasEncryptionStateEvent() || handledKeyRequests.has(id)) return true;
  handledKeyRequests.add(id);
  if (isAnswered(room, request)) return true;
  const reply = await searchRoomForKeyReply(client, room, request).catch(() => undefined);
  if (!reply) {
    handledKeyRequests.delete(id);
    console.warn("[Agents] Nothing to hand back to", request.getSender(), "yet");
    return false;
  }
  try {
    await sendAgain(client, room, request, reply);
    return true;
  } catch (error) {
    console.warn("[Agents] Handing back a key failed:", error);
    handledKeyRequests.delete(id);
    return false;
  }
}

async function sendAgain(client: MatrixClient, room: Room, request: MatrixEvent, reply: KeyReply): Promise<void> {
  const agentId = request.getSender() ?? "";
  const newcomer = await findNewcomer(room, agentId, reply.sentAt);
  if (newcomer) {
    console.warn(`[Agents] No keys for ${agentId}: ${newcomer} came after they were sent, and would get them too`);
    return;
  }
  // The new installation is a device that isn't known yet.
  await client
    .getCrypto()
    ?.getUserDeviceInfo([agentId], true)
    .catch(() => {});
  // Another device of the user's may have been quicker.
  if (isAnswered(room, request)) return;
  await sendOrCancel(client, room.roomId, (txnId) => client.sendEvent(room.roomId, reply.type, reply.content, txnId));
}

/** By the user, on whichever device. */
function isAnswered(room: Room, request: MatrixEvent): boolean {
  const since = room
    .getLiveTimeline()
    .getEvents()
    .filter((event) => event.getTs() >= request.getTs());
  return findEarlierKeyReply(since, [room.myUserId], request) !== undefined;
}

/** Somebody who can't read in the room what was sent then. */
async function findNewcomer(room: Room, agentId: string, sentAt: number): Promise<string | undefined> {
  await room.loadMembersIfNeeded();
  const others = [
    ...room.getMembersWithMembership(KnownMembership.Join),
    ...room.getMembersWithMembership(KnownMembership.Invite),
  ];
  return others.find(
    ({ userId, events }) =>
      userId !== agentId && userId !== room.myUserId && (events.member?.getTs() ?? Infinity) > sentAt,
  )?.userId;
}
