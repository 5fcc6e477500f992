import { createClient, PendingEventOrdering, Room } from "matrix-js-sdk";
import { beforeEach, expect, test } from "vitest";
import { setActiveClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { type AgentRequest, parseAgentRequest } from "./agentRequest.ts";
import { answerRequestCard, passRequestCard } from "./answerCard.ts";
import { readPassedCards } from "./passedCards.ts";
import { parseQuickAnswer, quickAnswerActions } from "./quickAnswers.ts";
import { type RequestCard, useRequestCardsStore } from "./requestCardsStore.ts";
import { applyQueuedAnswers, findCardForAnswer, resolveTypedAnswer, unmatchedRequestAnswers } from "./typedAnswers.ts";
import { listWaitingCards, resolveRequestCard } from "./waitingCards.ts";

const ME = "@me:hs";
const REQUEST: AgentRequest = {
  v: 1,
  kind: "approval",
  id: "abcde",
  title: "Deploy",
  asks: [ME],
  expires_at: 100,
  state: "waiting",
};
const CHOICE: AgentRequest = { ...REQUEST, kind: "choice", options: ["A", "B", "C"] };
const CARD: RequestCard = { roomId: "!a", eventId: "$card", sender: "@bot:hs", timestamp: 10, request: REQUEST };
const store = useRequestCardsStore.getState;

beforeEach(() => store().reset());

test.each<[object, object | null]>([
  [{ state: "closed", options: 7, answer: { choice: 0 }, extra: 1 }, REQUEST],
  [
    { ...CHOICE, answer: { choice: 2 } },
    { ...CHOICE, answer: { choice: 2 } },
  ],
  [{ ...CHOICE, answer: { choice: 0.5 } }, CHOICE],
  [{ id: "abcdl" }, null],
  [{ title: " " }, null],
  [{ details: 7 }, null],
  [{ asks: ["me"] }, null],
  [{ expires_at: "100" }, null],
  [{ kind: "choice", options: ["A"] }, null],
  [{ kind: "choice", options: ["A", "x".repeat(201)] }, null],
])("a request with %j", (changes, expected) => {
  expect(parseAgentRequest({ "com.wyndlark.request": { ...REQUEST, ...changes } })).toEqual(expected);
});

test.each<[AgentRequest, string, unknown]>([
  [REQUEST, "YES", "allow"],
  [REQUEST, "n", "deny"],
  [REQUEST, "yes please", null],
  [CHOICE, "2", { choice: 1 }],
  [CHOICE, "0", null],
  [CHOICE, "4", null],
  [{ ...REQUEST, kind: "question" }, " Left ", { text: "Left" }],
])("typed answer %#", (request, typed, expected) => {
  expect(resolveTypedAnswer({ requestId: null, inReplyTo: null, typed }, request)).toEqual(expected);
});

const answers = (request: AgentRequest) => quickAnswerActions(request).map(({ answer }) => parseQuickAnswer(answer));

test("a notification's buttons come back as the answers that they stand for", () => {
  expect(answers(REQUEST)).toEqual(["deny", "allow"]);
  expect(answers(CHOICE)).toEqual([{ choice: 0 }, { choice: 1 }, { choice: 2 }]);
  expect(answers({ ...CHOICE, options: ["A", "B", "C", "D"] })).toEqual([]);
});

test("the agent's newest edit decides, then the clock, then the own answer", () => {
  const stateAt = (now: number) => resolveRequestCard(store(), "$card", now)?.state;
  const withdrawn = { ...CARD, timestamp: 20, request: { ...REQUEST, state: "withdrawn" as const } };
  store().addCard(CARD);
  store().addEdit("$card", { ...withdrawn, eventId: "$stranger", sender: "@m:hs" });
  store().addEdit("$card", { ...withdrawn, eventId: "$elsewhere", roomId: "!b" });
  store().addEdit("$card", { ...withdrawn, eventId: "$early", timestamp: 9 });
  expect(listWaitingCards(store(), ME, 99)).toHaveLength(1);
  expect(listWaitingCards(store(), ME, 99, true)).toEqual([]);
  expect(listWaitingCards(store(), "@bo:hs", 99)).toEqual([]);

  store().setAnswer("$card", "allow");
  expect([stateAt(99), stateAt(100)]).toEqual(["answered", "expired"]);
  store().addEdit("$card", { ...withdrawn, eventId: "$edit" });
  expect(stateAt(100)).toBe("withdrawn");
});

test("an answer finds the newest card of its own room, also one that comes later", () => {
  const newer = { ...CARD, eventId: "$newer", timestamp: 11 };
  for (const card of [CARD, newer, { ...CARD, eventId: "$other", roomId: "!b", timestamp: 12 }]) store().addCard(card);
  expect(findCardForAnswer(store().cards, "!a", "abcde", "$card")).toBe(newer);
  expect(findCardForAnswer(store().cards, "!b", null, "$card")).toBeNull();

  const answer = { requestId: "abcde", inReplyTo: null, typed: "y" };
  unmatchedRequestAnswers.push({ roomId: "!a", answer }, { roomId: "!c", answer });
  applyQueuedAnswers(newer);
  expect(store().answers).toEqual({ $newer: "allow" });
  expect(unmatchedRequestAnswers).toEqual([{ roomId: "!c", answer }]);
});

test("an answer shows at once, is taken back when it can't be sent, and a pass is remembered once it is", async () => {
  const sent: unknown[] = [];
  let status = 403;
  const fetchFn: typeof fetch = async (_url, request) => {
    sent.push(JSON.parse(String(request?.body)));
    return Response.json({ event_id: "$answer", errcode: "M_FORBIDDEN" }, { status });
  };
  const client = createClient({ baseUrl: "http://localhost", userId: ME, fetchFn });
  client.store.storeRoom(new Room("!a", client, ME, { pendingEventOrdering: PendingEventOrdering.Detached }));
  setActiveClient(client);
  useSessionStore.setState({ userId: ME });

  const refused = answerRequestCard({ ...CARD, request: CHOICE }, { choice: 1 });
  expect(store().answers).toEqual({ $card: { choice: 1 } });
  await expect(refused).rejects.toThrow("403");
  await expect(passRequestCard(CARD)).rejects.toThrow("403");
  expect([store().answers, readPassedCards(ME)]).toEqual([{}, []]);

  status = 200;
  await passRequestCard({ ...CARD, threadId: "$root" });
  expect(readPassedCards(ME)).toEqual(["$card"]);
  expect(sent[0]).toMatchObject({ body: "2 abcde", "com.wyndlark.response": { v: 1, request_id: "abcde", choice: 1 } });
  expect(sent[2]).toMatchObject({ "m.relates_to": { event_id: "$root", "m.in_reply_to": { event_id: "$card" } } });
});
