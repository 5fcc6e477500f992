import { Direction, type IEvent, MatrixEvent, Method, type Room } from "matrix-js-sdk";
import { answers } from "../../../app/client/answers.ts";
import { requireClient } from "../../../app/client/requireClient.ts";
import { waitForBackgroundFetchGate } from "../../../app/waiting/backgroundFetchGate.ts";
import { fewAtATime } from "../../../app/waiting/fewAtATime.ts";
import { AGENT_STATUS_EVENT_TYPE } from "./agentStatus.ts";

/** A list can show many agents at once. */
const fetchInTurn = fewAtATime(4);

/** An agent says what it does as room state under its own ID, or in an event of its own. The newer one counts. */
export function lastStatusEvent(room: Room | null | undefined, agentId: string): MatrixEvent | undefined {
  if (!room) return undefined;
  const state = room.currentState.getStateEvents(AGENT_STATUS_EVENT_TYPE, agentId) ?? undefined;
  const said = room
    .getLiveTimeline()
    .getEvents()
    .findLast((event) => event.getSender() === agentId && isStatus(event) && !event.isState());
  return state && said ? newer(state, said) : (state ?? said);
}

export const isStatus = (event: MatrixEvent): boolean => event.getType() === AGENT_STATUS_EVENT_TYPE;

/** What lies before the events at hand. Asked once in a page's life; null when there is none, or no answer. */
export function askForLastStatus(roomId: string, agentId: string): Promise<MatrixEvent | null> {
  const question = {
    queryKey: ["lastStatus", roomId, agentId],
    queryFn: () => fetchInTurn(() => fetchLastStatus(roomId, agentId)),
  };
  return answers.query(question).catch(() => null);
}

async function fetchLastStatus(roomId: string, agentId: string) {
  await waitForBackgroundFetchGate();
  const filter = JSON.stringify({ types: [AGENT_STATUS_EVENT_TYPE], senders: [agentId] });
  const { chunk } = await requireClient().http.authedRequest<{ chunk: IEvent[] }>(
    Method.Get,
    `/rooms/${encodeURIComponent(roomId)}/messages`,
    { dir: Direction.Backward, limit: "1", filter },
  );
  return chunk[0] ? new MatrixEvent(chunk[0]) : null;
}

const newer = (state: MatrixEvent, said: MatrixEvent) => (state.getTs() > said.getTs() ? state : said);
