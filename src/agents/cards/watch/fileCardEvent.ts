import { EventType, KnownMembership, type MatrixClient, type MatrixEvent, RelationType } from "matrix-js-sdk";
import { parseAgentRequest } from "../../../model/cards/agentRequest.ts";
import {
  type RequestCard,
  type RequestCardEdit,
  useRequestCardsStore,
} from "../../../model/cards/requestCardsStore.ts";
import { isServerEventId } from "../../../model/messages/content/isServerEventId.ts";
import { readContent } from "../../../model/messages/content/readContent.ts";
import { parseResponseContent } from "../readResponse.ts";
import {
  applyAnswer,
  applyQueuedAnswers,
  findCardForAnswer,
  type GivenAnswer,
  offerAnswer,
  queueAnswer,
} from "../typedAnswers.ts";

/** Files a card, an edit of one, or an answer of the user. Cards are read as first sent: edits are filed beside them. */
export function indexRequestCardEvent(client: MatrixClient, event: MatrixEvent): void {
  const [roomId, eventId, sender] = [event.getRoomId(), event.getId(), event.getSender()];
  if (event.getType() !== EventType.RoomMessage || event.isRedacted() || !roomId || !eventId || !sender) return;
  if (!isServerEventId(eventId) || !isRoomJoined(client, roomId)) return;

  const content = event.getOriginalContent();
  const origin = { roomId, eventId, sender, timestamp: event.getTs() };
  const { rel_type: relation, event_id: target } = readContent(content)["m.relates_to"] ?? {};
  if (relation === RelationType.Replace) return fileEdit(target, content["m.new_content"], origin);

  const request = parseAgentRequest(content);
  if (request) {
    const card = { ...origin, request, threadId: relation === RelationType.Thread ? target : undefined };
    useRequestCardsStore.getState().addCard(card);
    return applyQueuedAnswers(card);
  }

  const given = readAnswer(client, event);
  if (!given) return;
  const card = findCardForAnswer(useRequestCardsStore.getState(), given);
  if (!card || !applyAnswer(card, given)) queueAnswer(given);
}

/**
 * For messages that nobody may have told of when they became readable: the client decrypts what the user has read already
 * only where somebody asks for it.
 */
export function fileAnswersTo(client: MatrixClient, card: RequestCard, own: readonly MatrixEvent[]): void {
  for (const event of own.toSorted((one, other) => one.getTs() - other.getTs())) {
    const given = event.getType() === EventType.RoomMessage && !event.isRedacted() && readAnswer(client, event);
    if (given) offerAnswer(card, given);
  }
}

/** What a message of the user answers, if anything. */
function readAnswer(client: MatrixClient, event: MatrixEvent): GivenAnswer | undefined {
  const [roomId, by] = [event.getRoomId(), event.getSender()];
  const answer = by === client.getUserId() ? parseResponseContent(event.getOriginalContent()) : null;
  return answer && roomId && by ? { roomId, by, answer, sentAt: event.getTs() } : undefined;
}

/** A room that the client doesn't know may be one that it is about to hear of. */
export function isRoomJoined(client: MatrixClient, roomId: string, fallback = true): boolean {
  const room = client.getRoom(roomId);
  return room ? room.getMyMembership() === KnownMembership.Join : fallback;
}

function fileEdit(target: string | undefined, content: unknown, origin: Omit<RequestCardEdit, "request">): void {
  const request = parseAgentRequest(content);
  if (!request || !target || !isServerEventId(target)) return;
  const { cards, addEdit } = useRequestCardsStore.getState();
  const card = cards[target];
  if (card && card.sender !== origin.sender) return;
  addEdit(target, { ...origin, request });
  // The answer to what it asks now may have been read before it.
  if (card) applyQueuedAnswers(card);
}
