import { EventType, KnownMembership, type MatrixClient, type MatrixEvent, RelationType } from "matrix-js-sdk";
import { parseAgentRequest } from "../../../model/cards/agentRequest.ts";
import { type RequestCardEdit, useRequestCardsStore } from "../../../model/cards/requestCardsStore.ts";
import { isServerEventId } from "../../../model/messages/content/isServerEventId.ts";
import { readContent } from "../../../model/messages/content/readContent.ts";
import { parseResponseContent } from "../readResponse.ts";
import { applyAnswer, applyQueuedAnswers, findCardForAnswer, unmatchedRequestAnswers } from "../typedAnswers.ts";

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

  const answer = sender === client.getUserId() ? parseResponseContent(content) : null;
  if (!answer) return;
  const given = { roomId, by: sender, answer, sentAt: origin.timestamp };
  const card = findCardForAnswer(useRequestCardsStore.getState(), given);
  if (card) applyAnswer(card, given);
  else unmatchedRequestAnswers.push(given);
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
  if ((cards[target]?.sender ?? origin.sender) === origin.sender) addEdit(target, { ...origin, request });
}
