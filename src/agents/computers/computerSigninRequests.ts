import type { MatrixEvent, Room } from "matrix-js-sdk";
import { isSystemRoom } from "../../model/rooms/systemRoom.ts";
import {
  AGENT_SIGNIN_EVENT_TYPE,
  readSigninRequest,
  SIGNIN_RESULT_EVENT_TYPE,
  systemUserOf,
} from "../../signin/approve/signinRequest.ts";

const EVENTS_LOOKED_AT = 50;

/** One of the user's agents asks to be let in on a computer. */
export interface ComputerSigninRequest {
  id: string;
  agentId: string;
  choices: number[];
  expiresTs: number;
  sentTs: number;
}

type AgentTest = (userId: string) => boolean;

/** Answered, closed or failed on this device since the app started. */
export const dismissedComputerSignins = new Set<string>();

/**
 * The open requests in some rooms. The server asks in a room of its own and in the agent's chat. What it says there
 * counts: whoever runs the agent on a lost computer can take the question in the chat back, answer it or ask another.
 */
export function findComputerSigninRequests(rooms: Room[], isMyAgent: AgentTest, now: number): ComputerSigninRequest[] {
  const openAmong = (events: MatrixEvent[]) =>
    selectOpenComputerSigninRequests(events, isMyAgent, now, dismissedComputerSignins);
  const said = rooms.filter(isSystemRoom).flatMap(eventsOfServer);
  const asked = openAmong(said);
  const known = new Set(said.map((event) => parseComputerSigninRequest(event, isMyAgent)?.id));
  const inChats = rooms.filter((room) => !isSystemRoom(room)).flatMap((room) => openAmong(eventsOfChat(room)));
  return [
    ...asked,
    ...inChats.filter(({ id, agentId }) => !known.has(id) && !asked.some((request) => request.agentId === agentId)),
  ];
}

function eventsOfServer(room: Room): MatrixEvent[] {
  const events = room.getLiveTimeline().getEvents();
  return events.filter((event) => event.getSender() === systemUserOf(room.myUserId));
}

function eventsOfChat(room: Room): MatrixEvent[] {
  const latest = room.getLiveTimeline().getEvents().slice(-EVENTS_LOOKED_AT);
  return latest.filter((event) => event.getType() !== AGENT_SIGNIN_EVENT_TYPE);
}

/** What an agent asked before the request that the user has dealt with last never comes back. */
export function selectOpenComputerSigninRequests(
  events: readonly MatrixEvent[],
  isMyAgent: AgentTest,
  now: number,
  dismissed: ReadonlySet<string> = new Set(),
): ComputerSigninRequest[] {
  const results = events.filter((event) => event.getType() === SIGNIN_RESULT_EVENT_TYPE);
  const answered = new Set<unknown>(results.map((event) => event.getContent().id));
  const isSettled = ({ id }: ComputerSigninRequest) => answered.has(id) || dismissed.has(id);

  const requests = events.flatMap((event) => parseComputerSigninRequest(event, isMyAgent) ?? []);
  const settledUntil = new Map<string, number>();
  for (const request of requests.filter(isSettled)) {
    const { agentId, sentTs } = request;
    settledUntil.set(agentId, Math.max(sentTs, settledUntil.get(agentId) ?? 0));
  }
  return requests.filter(
    (request) =>
      request.expiresTs > now &&
      !isSettled(request) &&
      request.sentTs > (settledUntil.get(request.agentId) ?? Number.NEGATIVE_INFINITY),
  );
}

export function parseComputerSigninRequest(
  event: MatrixEvent,
  isMyAgent: AgentTest,
): ComputerSigninRequest | undefined {
  const isServers = event.getType() === AGENT_SIGNIN_EVENT_TYPE;
  const content = event.getContent();
  const request = readSigninRequest(content, isServers ? "request" : undefined);
  const agentId: unknown = isServers ? content.agent : event.getSender();
  if (!request || typeof agentId !== "string" || !isMyAgent(agentId)) return undefined;
  const { id, choices, expiresTs } = request;
  // The server's ids end with the agent that they are for, those of older servers don't name any. An agent that asks under
  // the id of another's request would have that one given away.
  if (id.includes("@") && !id.endsWith(agentId)) return undefined;
  return { id, agentId, choices, expiresTs, sentTs: event.getTs() };
}

/** One request for each agent, its newest. The agent that has waited longest comes first. */
export function inOrderOfAsking(requests: readonly ComputerSigninRequest[]): ComputerSigninRequest[] {
  const newest = new Map<string, ComputerSigninRequest>();
  for (const request of requests.toSorted((one, other) => one.sentTs - other.sentTs)) {
    newest.set(request.agentId, request);
  }
  return [...newest.values()];
}
