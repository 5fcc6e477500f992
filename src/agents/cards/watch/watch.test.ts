import {
  ClientEvent,
  createClient,
  type IEvent,
  MatrixEvent,
  PendingEventOrdering,
  Room,
  RoomEvent,
  SyncState,
} from "matrix-js-sdk";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { setActiveClient } from "../../../app/client/clientState.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { useRequestCardsStore } from "../../../model/cards/requestCardsStore.ts";
import { listWaitingCards } from "../../../model/cards/waitingCards.ts";
import { answerRequestFromNotification } from "../answerFromNotification.ts";
import { watchRequestCards } from "./watchRequestCards.ts";

const ME = "@me:hs";
const REQUEST = { v: 1, kind: "approval", id: "abcde", title: "Deploy", asks: [ME], expires_at: Date.now() + 60_000 };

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
const edit = (id: string, target: unknown, state: string, more?: Partial<IEvent>) => {
  const relation = { rel_type: "m.replace", event_id: target };
  const newContent = { "com.wyndlark.request": { ...REQUEST, state } };
  return message(id, { "m.relates_to": relation, "m.new_content": newContent }, more);
};

/** A client in one room. The server answers as `reply` says, with a body or a status. */
function watchedRoom(reply: (path: string) => object | number, held: Partial<IEvent>[] = []) {
  const requests: string[] = [];
  const sent: unknown[] = [];
  const fetchFn = async (url: unknown, request?: RequestInit) => {
    const path = decodeURIComponent(new URL(String(url)).pathname).replace(/^.*!a\//, "");
    requests.push(path);
    if (request?.method === "PUT") sent.push(JSON.parse(String(request.body)));
    const answer = request?.method === "PUT" ? { event_id: "$sent" } : reply(path);
    return typeof answer === "number" ? Response.json({}, { status: answer }) : Response.json(answer);
  };
  const client = createClient({ baseUrl: "http://localhost", userId: ME, fetchFn });
  const room = new Room("!a", client, ME, {
    pendingEventOrdering: PendingEventOrdering.Detached,
    lazyLoadMembers: true,
  });
  client.store.storeRoom(room);
  client.reEmitter.reEmit(room, [RoomEvent.Timeline, RoomEvent.MyMembership, RoomEvent.TimelineReset]);
  room.updateMyMembership("join");
  const arrive = (...events: Partial<IEvent>[]) =>
    room.addLiveEvents(events.map(client.getEventMapper()), { addToState: false });
  void arrive(...held);
  setActiveClient(client);
  useSessionStore.setState({ userId: ME, clientReady: true, cryptoReady: true });
  onTestFinished(watchRequestCards(client));
  return { client, arrive, room, requests, sent };
}

const filed = useRequestCardsStore.getState;
const waiting = () => listWaitingCards(filed(), ME, Date.now(), true).map((view) => view.card.eventId);
const open = (path: string) => (path.startsWith("relations") ? { chunk: [] } : card("$card"));

beforeEach(() => filed().reset());

test("what the client holds and hears is filed; deletions and leaving take it out again", async () => {
  const { arrive, room } = watchedRoom(open, [card("$card"), card("$gone"), edit("$early", "$later", "answered")]);
  await vi.waitFor(() => expect(waiting()).toEqual(["$card", "$gone"]));
  await arrive(
    card("$later"),
    card("$thread", { content: { ...card("").content, "m.relates_to": { rel_type: "m.thread", event_id: "$root" } } }),
  );
  await arrive(message("$1", {}, { type: "m.room.redaction", redacts: "$gone" }), edit("$2", "__proto__", "answered"));
  await vi.waitFor(() => expect(waiting()).toEqual(["$card", "$thread"]));
  expect(filed().cards.$thread?.threadId).toBe("$root");

  await arrive(message("$answer", { body: "yes abcde" }, { sender: ME }));
  expect(Object.values(filed().answers)).toEqual(["allow"]);
  room.updateMyMembership("leave");
  expect(filed().cards).toEqual({});
});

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
  expect(waiting()).toEqual([]);
  await vi.waitFor(() => expect(requests.length).toBeGreaterThan(1));
  await vi.waitFor(() => expect(filed().checked.$card ?? !filed().cards.$card).toBe(true));
  expect(waiting()).toEqual(expected);
});

test("cards that the account notes are looked up, and what is gone leaves the notes", async () => {
  const type = "com.wyndlark.waiting_requests";
  const content = { cards: { $read: "!a", $gone: "!a", $known: "!a", odd: 7 } };
  const { client, requests, sent } = watchedRoom(
    (path) => {
      if (path.endsWith(type)) return content;
      if (path.startsWith("relations")) return { chunk: [] };
      return path.endsWith("$gone") ? 404 : card(path.replace("event/", ""));
    },
    [card("$known")],
  );
  await vi.waitFor(() => expect(waiting()).toEqual(["$known"]));
  client.store.storeAccountDataEvents([new MatrixEvent({ type, content })]);
  vi.spyOn(client, "isInitialSyncComplete").mockReturnValue(true);
  client.emit(ClientEvent.Sync, SyncState.Syncing, null);
  await vi.waitFor(() => expect(sent.at(-1)).toEqual({ cards: { $read: "!a", $known: "!a" } }));
  expect(waiting()).toContain("$read");
  expect(requests.filter((path) => path === "event/$known")).toHaveLength(1);
});

test("a notification's answer goes out before the card has loaded, and never to one that has closed", async () => {
  const { client, arrive, sent } = watchedRoom(open);
  const target = { roomId: "!a", requestId: "abcde", threadId: "" };
  const early = answerRequestFromNotification("$card", "allow", 50, target);
  vi.spyOn(client, "getCrypto").mockReturnValue({ prepareToEncrypt() {} } as never);
  client.clientRunning = true;
  await early;
  const relation = { "m.relates_to": { "m.in_reply_to": { event_id: "$card" } } };
  expect(sent).toEqual([expect.objectContaining({ body: "yes abcde", ...relation })]);

  await arrive(card("$other"), edit("$edit", "$other", "withdrawn"));
  await answerRequestFromNotification("$other", "allow", 50, target);
  await answerRequestFromNotification("$unknown", "allow", 50);
  expect(sent).toHaveLength(1);
  const late = answerRequestFromNotification("$late", "deny", 1000);
  await arrive(card("$late"));
  await late;
  expect(sent[1]).toMatchObject({ body: "no abcde" });
});
