import { HTTPError, type MatrixClient, type MatrixEvent } from "matrix-js-sdk";
import { fetchOwnMessages } from "../../../app/client/events/fetchOwnMessages.ts";
import { withRateLimitRetry } from "../../../app/client/rateLimit.ts";
import { isRecord } from "../../../app/values/isRecord.ts";
import { pause } from "../../../app/waiting/pause.ts";
import { translate } from "../../../text/translate.ts";
import { type Warmup, WARMUP_CONTENT_KEY, WARMUPS } from "./warmupContent.ts";

/** The state event that says which warm-ups a team has had: for each the ID of its message. */
const TEAM_WARMUPS_EVENT_TYPE = "com.wyndlark.team_warmups";

type TeamWarmups = Partial<Record<Warmup, string>>;

declare module "matrix-js-sdk/lib/@types/event.js" {
  interface StateEvents {
    [TEAM_WARMUPS_EVENT_TYPE]: TeamWarmups;
  }
}

const MAX_PAGES = 40;
const WARMUP_DECRYPT_WAIT_MS = 20_000;
const DECRYPT_CHECK_MS = 500;

/** Never fails: the message itself still tells that it was sent. */
export async function recordWarmupSent(
  client: MatrixClient,
  roomId: string,
  warmup: Warmup,
  eventId: string,
): Promise<void> {
  try {
    const content = { ...(await fetchTeamWarmups(client, roomId)), [warmup]: eventId };
    await withRateLimitRetry(() => client.sendStateEvent(roomId, TEAM_WARMUPS_EVENT_TYPE, content));
  } catch (error) {
    console.warn("[Teams] Couldn't note the warm-up as sent", error);
  }
}

/**
 * Which of the wanted warm-ups were sent, in any run on any device. The room's record tells, and where it is silent the
 * user's own messages. Fails when some of those stay unreadable.
 */
export async function findSentWarmups(
  client: MatrixClient,
  roomId: string,
  wanted: readonly Warmup[],
): Promise<ReadonlySet<Warmup>> {
  const record = await fetchTeamWarmups(client, roomId);
  const sent = new Set(WARMUPS.filter((warmup) => record[warmup]));
  const isDone = () => wanted.every((warmup) => sent.has(warmup));
  const take = (event: MatrixEvent) => {
    const found = WARMUPS.find((warmup) => warmup === event.getContent()[WARMUP_CONTENT_KEY]);
    if (found) sent.add(found);
  };

  const unreadable: MatrixEvent[] = [];
  let from: string | undefined;
  for (let page = 0; page < MAX_PAGES && !isDone() && (page === 0 || from); page += 1) {
    const { events, end } = await fetchOwnMessages(client, roomId, from);
    for (const event of events) {
      if (isUnreadable(event)) unreadable.push(event);
      else take(event);
    }
    from = end;
  }
  if (isDone()) return sent;
  await waitUntilReadable(unreadable);
  unreadable.forEach(take);
  return sent;
}

/** From the server: the client learns only with its next sync what this or another device has just written. */
async function fetchTeamWarmups(client: MatrixClient, roomId: string): Promise<TeamWarmups> {
  try {
    const content: unknown = await client.getStateEvent(roomId, TEAM_WARMUPS_EVENT_TYPE, "");
    return isRecord(content) ? content : {};
  } catch (error) {
    if (error instanceof HTTPError && error.httpStatus === 404) return {};
    throw error;
  }
}

/** Their keys may still be on the way. */
async function waitUntilReadable(events: readonly MatrixEvent[]): Promise<void> {
  const until = Date.now() + WARMUP_DECRYPT_WAIT_MS;
  while (events.some(isUnreadable)) {
    if (Date.now() >= until) throw new Error(translate("shared.errors.earlierMessagesUnreadable"));
    await pause(DECRYPT_CHECK_MS);
  }
}

/** Also while nothing has tried to read it. */
const isUnreadable = (event: MatrixEvent) => event.isDecryptionFailure() || event.shouldAttemptDecryption();
