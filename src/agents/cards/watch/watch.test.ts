/*
 * Drives the watcher of request cards through a real matrix-js-sdk client whose fetch is replaced,
 * so that filing, look-ups and the account's notes run together. watchedRoom builds the client and
 * one joined room, puts in what is already held and starts the watcher; a test then sends events
 * through arrive, changes the membership or lets the first sync end. Results are read from a store
 * that the tests share, which is why it is reset before each of them. Look-ups finish at their own
 * pace, so the expectations that depend on them poll.
 */
import {
  ClientEvent,
  createClient,
  type IEvent,
  MatrixEvent,
  MatrixEventEvent,
  PendingEventOrdering,
  Room,
  RoomEvent,
  RoomStateEvent,
  SyncState,
} from "matrix-js-sdk";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { setActiveClient } from "../../../app/client/clientState.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { pause } from "../../../app/waiting/pause.ts";
import { useRequestCardsStore } from "../../../model/cards/requestCardsStore.ts";
import { listWaitingCards } from "../../../model/cards/waitingCards.ts";
import { answerRequestFromNotification } from "../answerFromNotification.ts";
import { watchRequestCards } from "./watchRequestCards.ts";

const ME = "@me:hs";
const NOTES = "com.wyndlark.waiting_requests";
/**
 * The cards made here share the ID abcde, so a text such as "yes abcde" fits several of them at
 * once. The request ends a minute after this module loads, which keeps it open while the tests
 * run.
 */
const REQUEST = { v: 1, kind: "approval", id: "abcde", title: "Deploy", asks: [ME], expires_at: Date.now() + 60_000 };

/**
 * The last argument replaces whole fields and doesn't merge them: a test that passes its own
 * content has to repeat the request in it, as the card in a thread does.
 */
const message = (id: string, content: object, more: Partial<IEvent> = {}): Partial<IEvent> => ({
  event_id: id,
  room_id: "!a",
  sender: "@bot:hs",
  type: "m.room.message",
  origin_server_ts: 10,
  content: { msgtype: "m.text", body: "", ...content },
  ...more,
});
const card = (id: string, more?: Partial<IEvent>) => message(id, { "com.wyndlark.request": REQUEST }, more);
/**
 * An edit carries the whole request again under m.new_content, with only the state added.
 */
const edit = (id: string, target: unknown, state: string, more?: Partial<IEvent>) => {
  const relation = { rel_type: "m.replace", event_id: target };
  const newContent = { "com.wyndlark.request": { ...REQUEST, state } };
  return message(id, { "m.relates_to": relation, "m.new_content": newContent }, more);
};
const notified = (event: Partial<IEvent>, read = false) => ({ room_id: event.room_id, event, read });

/** A client in one room, with what its account notes. The server answers as `reply` says, with a body or a status. */
function watchedRoom(
  reply: (path: string, query: URLSearchParams) => object | number,
  held: Partial<IEvent>[] = [],
  { synced = true, noted = {} } = {},
) {
  const requests: string[] = [];
  const sent: unknown[] = [];
  const fetchFn = async (url: unknown, request?: RequestInit) => {
    const { pathname, searchParams } = new URL(String(url));
    // IDs come percent-encoded, so decoding goes first. Then ".../rooms/!a/event/$card" shrinks to
    // "event/$card", while a path outside the room, such as that of the notifications, stays whole
    // and is matched by its end.
    const path = decodeURIComponent(pathname).replace(/^.*!a\//, "");
    requests.push(path);
    // Messages and account notes both go out by PUT, so both land in this list, in the order of
    // sending. They succeed without asking `reply`, which therefore only has to deal with reads.
    if (request?.method === "PUT") sent.push(JSON.parse(String(request.body)));
    const answer = request?.method === "PUT" ? { event_id: "$sent" } : reply(path, searchParams);
    return typeof answer === "number" ? Response.json({}, { status: answer }) : Response.json(answer);
  };
  const client = createClient({ baseUrl: "http://localhost", userId: ME, fetchFn });
  const room = new Room("!a", client, ME, {
    pendingEventOrdering: PendingEventOrdering.Detached,
    lazyLoadMembers: true,
  });
  client.store.storeRoom(room);
  // The room is made by hand and not by a sync, so its events have to be passed on to the client
  // here. The watcher listens on the client alone and would otherwise hear nothing.
  client.reEmitter.reEmit(room, [RoomEvent.Timeline, RoomEvent.MyMembership, RoomEvent.TimelineReset]);
  client.reEmitter.reEmit(room.currentState, [RoomStateEvent.Update]);
  room.updateMyMembership("join");
  const arrive = (...events: Partial<IEvent>[]) =>
    room.addLiveEvents(events.map(client.getEventMapper()), { addToState: false });
  // These events are added before the watcher starts: it has to find them in the timeline, as it
  // can't hear them arrive.
  void arrive(...held);
  client.store.storeAccountDataEvents([new MatrixEvent({ type: NOTES, content: noted })]);
  // Stands in for the end of the first sync. With `synced` false a test can change the room first
  // and call this when it is ready.
  const sync = () => {
    vi.spyOn(client, "isInitialSyncComplete").mockReturnValue(true);
    client.emit(ClientEvent.Sync, SyncState.Syncing, null);
  };
  if (synced) sync();
  setActiveClient(client);
  useSessionStore.setState({ userId: ME, clientReady: true, cryptoReady: true });
  // Starts the watcher last, over a room that is already filled, and hands its stop function to
  // the test's end, so that no listener outlives the test.
  onTestFinished(watchRequestCards(client));
  return { client, arrive, room, requests, sent, sync };
}

const filed = useRequestCardsStore.getState;
/**
 * Gives the event IDs in the order of the list, so the expectations check the order too.
 */
const waiting = () => listWaitingCards(filed(), ME, Date.now(), true).map((view) => view.card.eventId);
/**
 * The plain server: no edits to any card, and "$card" as the answer to every other read, whatever
 * ID was asked for.
 */
const open = (path: string) => (path.startsWith("relations") ? { chunk: [] } : card("$card"));

beforeEach(() => filed().reset());

test("what the client holds and hears is filed; deletions and leaving take it out again, until the user is back", async () => {
  // The edit "$early" comes before the card that it closes. It has to be remembered, so that
  // "$later" counts as answered once it arrives.
  const { arrive, room } = watchedRoom(open, [card("$card"), card("$gone"), edit("$early", "$later", "answered")]);
  await vi.waitFor(() => expect(waiting()).toEqual(["$card", "$gone"]));
  await arrive(
    card("$later"),
    card("$thread", { content: { ...card("").content, "m.relates_to": { rel_type: "m.thread", event_id: "$root" } } }),
  );
  // An edit may name any string as its target. "__proto__" would reach the prototype if it were
  // used carelessly as a key of a plain object; the cards must come out unharmed.
  await arrive(message("$1", {}, { type: "m.room.redaction", redacts: "$gone" }), edit("$2", "__proto__", "answered"));
  await vi.waitFor(() => expect(waiting()).toEqual(["$card", "$thread"]));
  expect(filed().cards.$thread?.threadId).toBe("$root");

  // The answer is written outside the thread, so it goes to "$card" and leaves "$thread" waiting.
  // That shows after the return below, where the timeline is filed again and only "$thread" comes
  // back.
  await arrive(message("$answer", { body: "yes abcde" }, { sender: ME }));
  expect(Object.values(filed().answers)).toEqual(["allow"]);
  room.updateMyMembership("leave");
  expect(filed().cards).toEqual({});
  room.updateMyMembership("join");
  await vi.waitFor(() => expect(waiting()).toEqual(["$thread"]));
});

// The cards are sent at 10, 30 and 50 and the answer at 40. "$third" didn't exist yet, so the
// answer goes to "$second", and "$first" stays open although it has the same ID.
test("an answer is for the newest card with its ID that there was then", async () => {
  const cards = ["$first", "$second", "$third"].map((id, place) => card(id, { origin_server_ts: 10 + 20 * place }));
  watchedRoom(open, [...cards, message("$yes", { body: "yes abcde" }, { sender: ME, origin_server_ts: 40 })]);
  await vi.waitFor(() => expect(waiting()).toEqual(["$third", "$first"]));
  expect(filed().answers).toEqual({ $second: "allow" });
});

// What the server says decides about a card that the client already holds. An edit among its
// relations, a redaction or a 404 takes it off the list; a 500 proves nothing, so the card stays
// and shows.
test.each<[string, (path: string) => object | number, string[]]>([
  [
    "closed while the app was shut",
    (path) => (path.startsWith("rel") ? { chunk: [edit("$e", "$card", "answered")] } : open(path)),
    [],
  ],
  [
    "deleted meanwhile",
    (path) =>
      path.startsWith("rel") ? { chunk: [] } : card("$card", { unsigned: { redacted_because: card("$r") as IEvent } }),
    [],
  ],
  ["no longer there", () => 404, []],
  ["out of reach", () => 500, ["$card"]],
])("a card that was %s", async (_name, reply, expected) => {
  const { requests } = watchedRoom(reply, [card("$card")]);
  // Until the server has been asked, the held card doesn't show.
  expect(waiting()).toEqual([]);
  await vi.waitFor(() => expect(requests.length).toBeGreaterThan(1));
  // A card that stays is marked as checked, and one that is dropped leaves no mark, so its absence
  // counts as the end of the check. The wait for requests before this keeps that absence from
  // being taken for a result too early.
  await vi.waitFor(() => expect(filed().checked.$card ?? !filed().cards.$card).toBe(true));
  expect(waiting()).toEqual(expected);
});

test("the card of somebody whose leaving comes with the first sync never shows", async () => {
  const { room, sync } = watchedRoom(open, [card("$card")], { synced: false });
  const shown: string[] = [];
  // Collects what would show at each change of the store, so that even a card that appears for a
  // moment fails the test.
  onTestFinished(useRequestCardsStore.subscribe(() => shown.push(...waiting())));
  // Gives the watcher time to show the card too early, before the news of the bot's leaving is in.
  await pause(20);
  const left = { type: "m.room.member", state_key: "@bot:hs", content: { membership: "leave" } };
  room.currentState.setStateEvents([new MatrixEvent({ ...message("$left", {}), ...left })]);
  sync();
  // The check of the card did end, so the empty list below isn't just a matter of looking too
  // soon.
  await vi.waitFor(() => expect(filed().checked).toEqual({ $card: true }));
  expect(shown).toEqual([]);
});

test("what names the user is found behind 500 notifications, and nothing shows of a chat that they have left", async () => {
  // A full page of notifications from a room that the client doesn't have. The ones that matter
  // come only with the next page.
  const latest = Array.from({ length: 500 }, () => notified(card("$left", { room_id: "!left" })));
  const naming = [notified(card("$card")), notified(card("$read"), true)];
  const { client, sync } = watchedRoom(
    (path, query) => {
      if (!path.endsWith("/notifications")) return open(path);
      // The second page is given only to a request that goes on from token 7 and asks for
      // highlights. Any other request gets the 500 again.
      const isFurther = query.get("from") === "7" && query.get("only") === "highlight";
      return { notifications: isFurther ? naming : latest, next_token: "7" };
    },
    [],
    { synced: false },
  );
  // As the client does with each that it decrypts.
  vi.spyOn(client, "decryptEventIfNeeded").mockImplementation(async (event) => {
    client.emit(MatrixEventEvent.Decrypted, event);
  });
  // Gathers each ID that is ever filed. The final list alone wouldn't tell whether "$left" or the
  // notification already read had been in the store for a while.
  const seen = new Set<string>();
  onTestFinished(useRequestCardsStore.subscribe(({ cards }) => Object.keys(cards).forEach((id) => seen.add(id))));
  sync();
  await vi.waitFor(() => expect(waiting()).toEqual(["$card"]));
  expect([...seen]).toEqual(["$card"]);
});

test("cards that the account notes are looked up, and what is gone leaves the notes", async () => {
  // "$gone" will get a 404, "$known" is in the timeline already, and `odd` has a number where a
  // room ID belongs. The last write of the notes has to lack both "$gone" and `odd`.
  const noted = { cards: { $read: "!a", $gone: "!a", $known: "!a", odd: 7 } };
  const { requests, sent } = watchedRoom(
    (path) => {
      if (path.endsWith(NOTES)) return noted;
      if (path.startsWith("relations")) return { chunk: [] };
      return path.endsWith("$gone") ? 404 : card(path.replace("event/", ""));
    },
    [card("$known")],
    { noted },
  );
  await vi.waitFor(() => expect(sent.at(-1)).toEqual({ cards: { $read: "!a", $known: "!a" } }));
  expect(waiting()).toContain("$read");
  // "$known" is both held and noted, yet it must be fetched only once.
  expect(requests.filter((path) => path === "event/$known")).toHaveLength(1);
});

test("a request that is changed counts though its card lies further back than what is at hand", async () => {
  const { arrive, requests } = watchedRoom(open);
  await arrive(edit("$edit", "$card", "waiting"), edit("$again", "$card", "waiting"));
  // Counts the fetches at the moment when the card is in the store. The first recorded result is
  // 1, so the two edits share one look-up.
  const asked = vi.fn(() => requests.filter((path) => path === "event/$card").length);
  onTestFinished(useRequestCardsStore.subscribe(({ cards }) => cards.$card && asked()));
  await vi.waitFor(() => expect(waiting()).toEqual(["$card"]));
  expect(asked.mock.results[0]?.value).toBe(1);
});

test("a notification's answer goes out before the card has loaded, and never to one that has closed", async () => {
  const { client, arrive, sent } = watchedRoom(open);
  const target = { roomId: "!a", requestId: "abcde", threadId: "" };
  // Starts while the client isn't marked as running yet, and is awaited only after crypto and that
  // mark are set. The target supplies the request's ID, as no card is filed to take it from.
  const early = answerRequestFromNotification("$card", "allow", 50, target);
  vi.spyOn(client, "getCrypto").mockReturnValue({ prepareToEncrypt() {} } as never);
  client.clientRunning = true;
  await early;
  const relation = { "m.relates_to": { "m.in_reply_to": { event_id: "$card" } } };
  expect(sent).toEqual([expect.objectContaining({ body: "yes abcde", ...relation })]);

  await arrive(card("$other"), edit("$edit", "$other", "withdrawn"));
  await answerRequestFromNotification("$other", "allow", 50, target);
  // Without a target and without a card there is no request ID to answer with, so nothing is sent.
  await answerRequestFromNotification("$unknown", "allow", 50);
  expect(sent).toHaveLength(1);
  // Here too the target is missing, but the card arrives while the call is pending and supplies
  // the ID.
  const late = answerRequestFromNotification("$late", "deny", 1000);
  await arrive(card("$late"));
  await late;
  expect(sent[1]).toMatchObject({ body: "no abcde" });
});
