/*
 * Sets up a real client and room over a fake server, for tests that need a message history. The
 * helpers build raw events, which go into `history`; the client's requests reach `answer` through
 * `fetchFn`, which logs what was asked and finds the reply there. New events come in through
 * `arrive`, past the server, and aren't added to `history`. That list is read at every request, so
 * what a test appends to it later is served too.
 */
import { createClient, type IEvent, PendingEventOrdering, Room } from "matrix-js-sdk";
import { setActiveClient } from "../../app/client/clientState.ts";
import { useTimelineStore } from "../messages/timelineStore.ts";

export const ME = "@me:server";
export const BO = "@bo:server";

export type RawEvent = Partial<IEvent>;

/** Its number is its ID and its time. */
export const event = (number: number, type: string, content: object, more: RawEvent = {}): RawEvent => ({
  event_id: `$${number}`,
  origin_server_ts: number,
  sender: BO,
  type,
  content,
  ...more,
});
export const text = (number: number, body: unknown = `Text ${number}`, content: object = {}, more?: RawEvent) =>
  event(number, "m.room.message", { msgtype: "m.text", body, ...content }, more);
export const texts = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, at) => text(from + at));
export const relating = (relation: string, target: number, key?: string) => ({
  "m.relates_to": { rel_type: relation, event_id: `$${target}`, key },
});
export const edit = (number: number, target: number, body: string, more?: RawEvent) =>
  text(number, `* ${body}`, { "m.new_content": { msgtype: "m.text", body }, ...relating("m.replace", target) }, more);
/** As the server gives a message that was edited, or answered in a thread. */
export const bundling = (message: RawEvent, newest: RawEvent, kind = "m.replace"): RawEvent => {
  const bundled = kind === "m.replace" ? newest : { count: 1, latest_event: newest };
  return { ...message, unsigned: { "m.relations": { [kind]: bundled } } };
};
export const deletion = (number: number, target: number) =>
  event(number, "m.room.redaction", {}, { redacts: `$${target}` });

/** The newest first. */
function pageOf(events: readonly RawEvent[], asked: URLSearchParams) {
  // A token is the place just past the newest event of its page. Of ten events with a limit of 4,
  // the first page holds places 9 to 6 and ends at "6", the next holds 5 to 2, and the last holds
  // 1 and 0 without an `end`, which tells the client that nothing older is there.
  const from = Number(asked.get("from") ?? events.length);
  const to = Math.max(0, from - Number(asked.get("limit")));
  return { chunk: events.slice(to, from).toReversed(), start: String(from), end: to > 0 ? String(to) : undefined };
}

let rooms = 0;

/** A room of the real client, over a server that holds `history`; its tokens are places in that list. */
export function testRoom(history: RawEvent[] = [], roomId = `!room${(rooms += 1)}:server`) {
  const requests: string[] = [];

  function answer({ pathname, searchParams }: URL): object | undefined {
    // For relations, `eventId` also takes in the rest of the path, such as the relation type,
    // hence the split below.
    const [, what, eventId] = /\/rooms\/[^/]+\/(\w+)\/?(.*)/.exec(decodeURIComponent(pathname)) ?? [];
    requests.push(`${what} ${eventId || searchParams.get("limit")}`);
    const at = history.findIndex(({ event_id }) => event_id === eventId);
    if (what === "event") return history[at];
    if (what === "relations") {
      const isReply = ({ content }: RawEvent) => content?.["m.relates_to"]?.event_id === eventId?.split("/")[0];
      // The tokens here are places among the related events, not in `history`.
      const { chunk, end } = pageOf(history.filter(isReply), searchParams);
      return { chunk, next_batch: end };
    }
    if (what === "threads") return { chunk: history.filter(({ unsigned }) => unsigned?.["m.relations"]?.["m.thread"]) };
    if (what === "context") {
      const half = Number(searchParams.get("limit")) / 2;
      // For the event at place 5 of ten and a limit of 4, this gives 3 and 8: places 4 and 3 come
      // before it, 6 and 7 after. Asked for as `from`, "3" goes on with place 2.
      const [start, end] = [Math.max(0, at - half), Math.min(history.length, at + 1 + half)];
      const [before, after] = [history.slice(start, at).toReversed(), history.slice(at + 1, end)];
      return { event: history[at], events_before: before, events_after: after, start: String(start), end: String(end) };
    }
    return what === "messages" ? pageOf(history, searchParams) : undefined;
  }
  const fetchFn = async (url: unknown) => {
    const body = answer(new URL(String(url)));
    // Raw events need no room ID of their own: it's written in beside every sender, also in events
    // nested under `unsigned`.
    const withRoom = JSON.stringify(body ?? { errcode: "M_NOT_FOUND" }).replaceAll(
      '"sender"',
      `"room_id":"${roomId}","sender"`,
    );
    return new Response(withRoom, { status: body ? 200 : 404, headers: { "content-type": "application/json" } });
  };

  const client = createClient({ baseUrl: "https://server", userId: ME, timelineSupport: true, fetchFn });
  const options = { timelineSupport: true, pendingEventOrdering: PendingEventOrdering.Detached };
  const room = new Room(roomId, client, ME, options);
  client.store.storeRoom(room);
  setActiveClient(client);

  // `arrive` copies each raw event, so that what the client does to it doesn't reach the test's
  // own.
  return {
    room,
    roomId,
    requests,
    /** As a sync brings them. */
    arrive: (...events: RawEvent[]) =>
      room.addLiveEvents(
        events.map((raw) => client.getEventMapper()({ ...structuredClone(raw), room_id: roomId })),
        { addToState: false },
      ),
    rows: (key = roomId) => useTimelineStore.getState().getTimeline(key),
  };
}
