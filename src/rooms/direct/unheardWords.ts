import { EventType, type IEvent, KnownMembership, type MatrixClient, type MatrixEvent } from "matrix-js-sdk";
import { transactionIdOf } from "../../app/client/events/eventLookups.ts";
import { toClearEvent } from "../../app/client/events/fetchedEvents.ts";
import { fetchStateEvent } from "../../app/client/fetchStateEvent.ts";
import { deliver, messageSend } from "../../app/client/sending/pendingEvents.ts";
import { readContent } from "../../model/messages/content/readContent.ts";
import { isListedAsDirect } from "../../model/rooms/directChats.ts";
import { fetchNewestMessages, NEWEST_MESSAGES } from "../list/previews/fetchNewestMessages.ts";

/**
 * What the user has written into a chat before the other ever came into it, oldest first. Nothing when there is more to it
 * than a few plain messages from this device: two devices that carry the same ones over would double them.
 */
export async function findUnheardWords(
  client: MatrixClient,
  roomId: string,
  userId: string,
): Promise<MatrixEvent[] | undefined> {
  const words = await fetchWords(client, roomId);
  if (words.length === 0) return [];
  // A chat that this app makes is listed when they come into it.
  const hasHeard = isListedAsDirect(client, roomId) || (await hasBeenIn(client, roomId, userId));
  if (words.length === NEWEST_MESSAGES || hasHeard) return undefined;
  const unheard = await Promise.all(words.toReversed().map((raw) => toClearEvent(client, roomId, raw)));
  return unheard.every(isPlainFromHere) ? unheard : undefined;
}

/** Before they were invited, or left. */
async function hasBeenIn(client: MatrixClient, roomId: string, userId: string): Promise<boolean> {
  const event = await fetchStateEvent(client, roomId, EventType.RoomMember, userId);
  const before = event.unsigned?.prev_content?.membership;
  return before !== undefined && before !== KnownMembership.Invite;
}

export async function carryOver(client: MatrixClient, words: readonly MatrixEvent[], roomId: string): Promise<void> {
  for (const event of words) {
    // The same at each try: one whose answer was lost isn't sent twice.
    const txnId = `carried.${event.getId()}`;
    await deliver(client, roomId, txnId, messageSend(client, roomId, event.getOriginalContent()));
  }
}

/** Newest first, without those that were deleted. */
export async function fetchWords(client: MatrixClient, roomId: string): Promise<IEvent[]> {
  return (await fetchNewestMessages(client, roomId)).filter((raw) => !raw.unsigned?.redacted_because);
}

/** An edit, an answer or a reply in a thread is about another event of its room. */
function isPlainFromHere(event: MatrixEvent): boolean {
  if (!transactionIdOf(event) || event.getType() !== EventType.RoomMessage || event.isDecryptionFailure()) return false;
  return !readContent(event.getOriginalContent())["m.relates_to"];
}
