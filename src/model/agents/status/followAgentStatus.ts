import { ClientEvent, type MatrixClient, type MatrixEvent, type Room, RoomEvent, RoomStateEvent } from "matrix-js-sdk";
import { shallow } from "zustand/shallow";
import { onPresence, presenceOf } from "../../../app/ui/usePresence.ts";
import { useRequestCardsStore } from "../../cards/requestCardsStore.ts";
import { resolveRequestCard } from "../../cards/waitingCards.ts";
import { localPartOf } from "../../people/shortUserId.ts";
import { type AgentStatus, deriveAgentStatus } from "./agentStatus.ts";
import { askForLastStatus, isStatus, lastStatusEvent } from "./lastStatusEvent.ts";

/** A status grows old, and a card's time runs out, without any event. */
const CLOCK_MS = 15_000;

/** What an agent is doing in a room. Tells its reader only what shows, so that one event redraws one row. */
export function followAgentStatus(client: MatrixClient, agentId: string, roomId: string) {
  let event = lastStatusEvent(client.getRoom(roomId), agentId);
  let status = readStatus();

  function readStatus(): AgentStatus | null {
    const now = Date.now();
    const user = client.getUser(agentId);
    const said = event ? { content: event.getContent(), timestamp: event.getTs() } : null;
    return deriveAgentStatus(user && presenceOf(user, now), findAwaited(client, agentId, roomId, now), said, now);
  }

  function subscribe(changed: () => void): () => void {
    const update = () => {
      const next = readStatus();
      if (shallow(status, next)) return;
      status = next;
      changed();
    };
    const readRoom = () => {
      // A gap in the timeline takes what was said before it out of reach, but not back.
      event = lastStatusEvent(client.getRoom(roomId), agentId) ?? event;
      update();
    };
    const onEvent = (said: MatrixEvent) => said.getRoomId() === roomId && isStatus(said) && readRoom();
    const onRoom = (room: Room) => room.roomId === roomId && readRoom();

    const stopPresence = onPresence(client, agentId, update);
    client.on(RoomEvent.Timeline, onEvent).on(RoomStateEvent.Events, onEvent).on(ClientEvent.Room, onRoom);
    const stopCards = useRequestCardsStore.subscribe(update);
    const clock = setInterval(update, CLOCK_MS);
    // What happened between the first reading and now.
    readRoom();
    if (!event) {
      void askForLastStatus(roomId, agentId).then((earlier) => {
        event ??= earlier ?? undefined;
        update();
      });
    }
    return () => {
      stopPresence();
      client.off(RoomEvent.Timeline, onEvent).off(RoomStateEvent.Events, onEvent).off(ClientEvent.Room, onRoom);
      stopCards();
      clearInterval(clock);
    };
  }

  return { subscribe, read: () => status };
}

/** Whom the agent's open cards in this room wait for: the user before anybody else. */
function findAwaited(client: MatrixClient, agentId: string, roomId: string, now: number): { who?: string } | undefined {
  const filed = useRequestCardsStore.getState();
  const asked = Object.values(filed.cards)
    .filter((card) => card.sender === agentId && card.roomId === roomId)
    .map(({ eventId }) => resolveRequestCard(filed, eventId, now))
    .filter((view) => view?.state === "waiting")
    .map((view) => view?.request.asks ?? []);
  if (asked.some((asks) => asks.includes(client.getSafeUserId()))) return {};
  const first = asked[0]?.[0];
  return first === undefined ? undefined : { who: client.getUser(first)?.displayName || localPartOf(first) };
}
