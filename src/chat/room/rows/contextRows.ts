import { EventType, type MatrixEvent } from "matrix-js-sdk";
import { untilAnswered } from "../../../app/client/answers.ts";
import { fetchReactedIds, type HistoryPart } from "../../../app/client/events/eventPages.ts";
import { toClearEvent } from "../../../app/client/events/fetchedEvents.ts";
import { fewAtATime } from "../../../app/waiting/fewAtATime.ts";
import { fetchMessage } from "../../../model/messages/followMessage.ts";
import { updateRowEverywhere } from "../../../model/messages/roomTimelines.ts";
import { refreshReactions } from "../../reactions/collectReactions.ts";
import { fetchReactions } from "../../reactions/foundReactions.ts";
import { learnThread } from "../../threads/loading/threadFromRoot.ts";
import type { OpenChat } from "../openChat.ts";
import { messageRow, roleOf } from "./eventRows.ts";

/** Lets a message from outside the loaded history stand in the chat, from the next rebuild on. Answers whether it does. */
export function addContextRow(chat: OpenChat, event: MatrixEvent): boolean {
  const { contextRows, roomId } = chat;
  if (event.isRedacted()) contextRows.delete(event.getId() ?? "");
  const isReadable = event.getType() === EventType.RoomMessage && !event.isDecryptionFailure();
  if (!isReadable || event.isRedacted() || roleOf(event).kind !== "message") return false;
  const row = messageRow(event, roomId);
  contextRows.set(row.eventId, row);
  void learnThread(chat, event);
  return true;
}

const inReactionTurn = fewAtATime(4);

/** Of the rows from outside the loaded history. What can't be had now comes with the next visit. */
export async function fetchContextReactions(chat: OpenChat): Promise<void> {
  const { room, contextRows, lookedUp } = chat;
  const unasked = [...contextRows.keys()].filter((id) => !lookedUp.reactions.has(id) && !room.findEventById(id));
  await fetchReactionsTo(chat, unasked);
}

/** Of the rows that a part of the history has brought. Few have any, and the server tells in one answer which. */
export async function fetchPartReactions(
  chat: OpenChat,
  part: HistoryPart,
  eventIds: readonly string[],
): Promise<void> {
  const { client, roomId, lookedUp, closed } = chat;
  for (const id of eventIds) lookedUp.reactions.add(id);
  const reactedIds = await untilAnswered(() => fetchReactedIds(client, roomId, part, eventIds.length), closed);
  // Not every server can tell.
  await fetchReactionsTo(chat, reactedIds ?? eventIds);
}

async function fetchReactionsTo({ room, lookedUp, closed }: OpenChat, eventIds: readonly string[]): Promise<void> {
  if (eventIds.length === 0) return;
  for (const id of eventIds) lookedUp.reactions.add(id);
  const ask = (id: string) => (closed.aborted ? Promise.resolve() : fetchReactions(room, id).catch(() => undefined));
  await Promise.all(eventIds.map((id) => inReactionTurn(() => ask(id))));
  refreshReactions(room);
}

/** Somebody has edited a message that is older than what is loaded: it shows, at its own time. */
export async function fetchEditTarget(chat: OpenChat, eventId: string): Promise<void> {
  const { room, roomId, lookedUp } = chat;
  if (lookedUp.editTargets.has(eventId) || room.findEventById(eventId)) return;
  lookedUp.editTargets.add(eventId);
  try {
    if (addContextRow(chat, await fetchMessage(roomId, eventId))) chat.rebuildSoon();
  } catch {
    // The message still comes with its edit when the user scrolls back to it.
  }
}

/** The edit that it shows was deleted, and only the server knows what the message said before. */
export async function fetchRowAgain(chat: OpenChat, eventId: string): Promise<void> {
  const { client, roomId, contextRows, closed } = chat;
  const event = await untilAnswered(
    async () => toClearEvent(client, roomId, await client.fetchRoomEvent(roomId, eventId)),
    closed,
  );
  if (!event) return;
  const row = messageRow(event, roomId);
  if (contextRows.has(eventId)) contextRows.set(eventId, row);
  updateRowEverywhere(roomId, eventId, { content: row.content, editedContent: row.editedContent });
}
