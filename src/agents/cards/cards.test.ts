/*
 * Checks the life of an agent's request card: how request and answer are read, which card an
 * answer belongs to, when a card still waits, and how an answer is sent or taken back. Most tests
 * fill the real card store by hand and pass in the time as a small number, so that no clock is
 * involved. The last test sends through a Matrix client whose fetch is replaced, and there the
 * real clock counts. Store and queue of unmatched answers are shared by the tests and emptied
 * before each.
 */
import { createClient, PendingEventOrdering, Room } from "matrix-js-sdk";
import { beforeEach, expect, test, vi } from "vitest";
import { setActiveClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { type AgentRequest, keepRequest, parseAgentRequest } from "../../model/cards/agentRequest.ts";
import { readPassedCards } from "../../model/cards/passedCards.ts";
import { parseQuickAnswer, quickAnswerActions } from "../../model/cards/quickAnswers.ts";
import { type RequestCard, useRequestCardsStore } from "../../model/cards/requestCardsStore.ts";
import { listWaitingCards, resolveRequestCard } from "../../model/cards/waitingCards.ts";
import { getMessagePreviewText } from "../../model/messages/content/getMessagePreviewText.ts";
import { tryToAnswer, useAnswerAttemptsStore } from "./answerAttemptsStore.ts";
import { answerRequestCard, buildRequestResponse, passRequestCard } from "./answerCard.ts";
import { answerRequestFromNotification } from "./answerFromNotification.ts";
import { parseResponseContent } from "./readResponse.ts";
import {
  applyAnswer,
  applyQueuedAnswers,
  findCardForAnswer,
  offerAnswer,
  resolveTypedAnswer,
  unmatchedRequestAnswers,
} from "./typedAnswers.ts";

const ME = "@me:hs";
/**
 * Runs out at 100, while CARD below is sent at 10; the times in the tests lie around these two.
 */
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
/**
 * Called anew for each look, since a state that was read earlier doesn't show later changes.
 */
const store = useRequestCardsStore.getState;

beforeEach(() => {
  store().reset();
  // Emptied in place: the module that exports the array goes on using the same one.
  unmatchedRequestAnswers.length = 0;
});

// Null means that the whole request is refused. Lesser faults only cost their field: an unknown
// state becomes "waiting", and a choice of 0.5 is dropped while its card stays. Characters that
// turn the direction of text are taken out first, so a title of nothing else counts as empty.
test.each<[object, object | null]>([
  [{ state: "closed", options: 7, answer: { choice: 0 }, answered_at: 1e300, extra: 1 }, REQUEST],
  [
    { ...CHOICE, answer: { choice: 2 } },
    { ...CHOICE, answer: { choice: 2 } },
  ],
  [{ ...CHOICE, answer: { choice: 0.5 } }, CHOICE],
  [
    { ...CHOICE, title: "rm \u202Ea\u2066b", details: "\u202Ec", options: ["\u202EA", "B", "C"] },
    { ...CHOICE, title: "rm ab", details: "c" },
  ],
  [{ id: "abcdl" }, null],
  [{ title: " " }, null],
  [{ title: "\u202E" }, null],
  [{ details: 7 }, null],
  [{ asks: ["me"] }, null],
  [{ expires_at: "100" }, null],
  [{ kind: "choice", options: ["A"] }, null],
  [{ kind: "choice", options: ["A", "x".repeat(201)] }, null],
])("a request with %j", (changes, expected) => {
  expect(parseAgentRequest({ "com.wyndlark.request": { ...REQUEST, ...changes } })).toEqual(expected);
});

const QUESTION: AgentRequest = { ...REQUEST, kind: "question" };
/**
 * Ties a message to the card, so that its text needs no request ID.
 */
const reply = { "m.relates_to": { "m.in_reply_to": { event_id: "$card" } } };
const response = (fields: object) => ({ "com.wyndlark.response": { v: 1, request_id: "abcde", ...fields } });

// The last column is merged into the message. Typed choices count from 1 and stored ones from 0,
// so "2 abcde" becomes choice 1, while 0 and 4 fall outside of the three options. A response field
// goes before the body: with a version that can't be read, even "yes abcde" is no answer.
test.each<[AgentRequest, string, unknown, object?]>([
  [REQUEST, "Yes abcde", "allow"],
  [REQUEST, "N \n abcde", "deny"],
  [REQUEST, "abcde: yes", "allow"],
  [REQUEST, "yes ABCDE", null],
  [REQUEST, "yes abcdl", null],
  [REQUEST, "yesabcde", null],
  [REQUEST, "yes please abcde", null],
  [REQUEST, "2 abcde", null],
  [REQUEST, "Y", "allow", reply],
  [REQUEST, "Y", null],
  [REQUEST, "sure", null, reply],
  [REQUEST, "> shall I?\n\nno", "deny", reply],
  [CHOICE, "2 abcde", { choice: 1 }],
  [CHOICE, "0 abcde", null],
  [CHOICE, "4 abcde", null],
  [CHOICE, "12 abcde", null],
  [QUESTION, "Yes abcde", { text: "Yes" }],
  [QUESTION, "abcde: take the\nsecond road", { text: "take the\nsecond road" }],
  [QUESTION, "the second road", { text: "the second road" }, reply],
  [QUESTION, "", { text: "Left" }, response({ text: " Left " })],
  [QUESTION, "", null, response({ text: "x".repeat(2001) })],
  [CHOICE, "", { choice: 2 }, response({ choice: 2 })],
  [CHOICE, "", null, response({ choice: 1.5 })],
  [REQUEST, "yes abcde", null, response({ v: 2, answer: "allow" })],
  [REQUEST, "yes abcde", null, { "m.new_content": {} }],
])("a message to %#: %j is the answer %j", (request, body, expected, more) => {
  // Parsing knows nothing of the card. Only the second step reads the typed text by the kind of
  // the request, so "Yes" is "allow" for an approval and plain text for a question.
  const parsed = parseResponseContent({ msgtype: "m.text", body, ...more });
  expect(parsed && resolveTypedAnswer(parsed, request)).toEqual(expected);
});

// A pattern that started over at each of the 60,000 blanks would take over a billion steps before
// it gave up.
test("a long run of blanks is read at once", () => {
  const start = performance.now();
  expect(parseResponseContent({ msgtype: "m.text", body: `a${" ".repeat(60_000)}abcd1` })).toBeNull();
  expect(performance.now() - start).toBeLessThan(500);
});

test("an agent that reads only the body of an answer gets all of its lines", () => {
  const { body } = buildRequestResponse(REQUEST, "$card", { text: "ls\n> files.txt\n\nmake" });
  // The line with ">" comes back with a blank before it, which keeps it from being read as a
  // quote.
  expect(parseResponseContent({ msgtype: "m.text", body })?.typed).toBe("ls\n > files.txt\n\nmake");
});

test("an edit changes a card, and neither makes nor ends one", () => {
  const [card, closed] = [REQUEST, { ...REQUEST, state: "answered" }].map((request) => ({
    "com.wyndlark.request": request,
  }));
  // In turn: an edit without a request keeps the card's, an unreadable one is replaced by it, a
  // readable one is taken as it is, and a message that was no card doesn't become one.
  expect(keepRequest({ body: "a" }, card!)).toEqual({ body: "a", ...card });
  expect(keepRequest({ "com.wyndlark.request": 7 }, card!)).toEqual(card);
  expect(keepRequest(closed!, card!)).toBe(closed);
  expect(keepRequest({ body: "a", ...closed }, { body: "a" })).toEqual({ body: "a" });
});

const answers = (request: AgentRequest) => quickAnswerActions(request).map(({ answer }) => parseQuickAnswer(answer));

test("a notification's buttons come back as the answers that they stand for", () => {
  expect(answers(REQUEST)).toEqual(["deny", "allow"]);
  expect(answers(CHOICE)).toEqual([{ choice: 0 }, { choice: 1 }, { choice: 2 }]);
  // Four options get no buttons at all, rather than the first three.
  expect(answers({ ...CHOICE, options: ["A", "B", "C", "D"] })).toEqual([]);
});

test("the agent's newest edit decides, then the clock, then the own answer", () => {
  const stateAt = (now: number) => resolveRequestCard(store(), "$card", now)?.state;
  const withdrawn = { ...CARD, timestamp: 20, request: { ...REQUEST, state: "withdrawn" as const } };
  store().addCard(CARD);
  // Three edits that must not count: by another sender, from another room, and older than the card
  // itself (9 against 10).
  store().addEdit("$card", { ...withdrawn, eventId: "$stranger", sender: "@m:hs" });
  store().addEdit("$card", { ...withdrawn, eventId: "$elsewhere", roomId: "!b" });
  store().addEdit("$card", { ...withdrawn, eventId: "$early", timestamp: 9 });
  expect(listWaitingCards(store(), ME, 99)).toHaveLength(1);
  expect(listWaitingCards(store(), ME, 99, true)).toEqual([]);
  expect(listWaitingCards(store(), "@bo:hs", 99)).toEqual([]);

  store().setAnswer("$card", "allow");
  // At 100 the time is up, and that outweighs the answer given. The agent's own edit below then
  // outweighs the clock.
  expect([stateAt(99), stateAt(100)]).toEqual(["answered", "expired"]);
  store().addEdit("$card", { ...withdrawn, eventId: "$edit" });
  expect(stateAt(100)).toBe("withdrawn");
});

test("what an agent asks anew, after it has closed its card, takes another answer", () => {
  const states = () => [resolveRequestCard(store(), "$card", 60)?.state, store().answers.$card];
  const edit = (timestamp: number, state: AgentRequest["state"]) =>
    store().addEdit("$card", { ...CARD, eventId: `$${timestamp}`, timestamp, request: { ...REQUEST, state } });
  store().addCard(CARD);
  applyAnswer(CARD, given("abcde", { sentAt: 20 }));
  // Still waiting, without having been closed in between: this is no new question, so the answer
  // of 20 holds.
  edit(25, "waiting");
  expect(states()).toEqual(["answered", "allow"]);
  edit(30, "answered");
  // After the close at 30 this asks anew. The old answer stays in the store but no longer settles
  // the card.
  edit(40, "waiting");
  expect(states()).toEqual(["waiting", "allow"]);
  // The same answer as before still counts as a new one.
  store().setAnswer("$card", "allow");
  expect(states()).toEqual(["answered", "allow"]);
  // Read again, the first answer isn't taken for the second.
  store().setAnswer("$card", "deny");
  applyAnswer(CARD, given("abcde", { sentAt: 20 }));
  expect(states()).toEqual(["answered", "deny"]);
});

/**
 * By default a "y" to $card, sent at 50. A field that is passed in replaces the whole default,
 * also the nested `answer`.
 */
const given = (requestId: string | null, fields: object = {}) => ({
  roomId: "!a",
  by: ME,
  answer: { requestId, inReplyTo: "$card", typed: "y" },
  sentAt: 50,
  ...fields,
});

test("an answer finds the newest card of its own room, also one that comes later", () => {
  const newer = { ...CARD, eventId: "$newer", timestamp: 11 };
  for (const card of [CARD, newer, { ...CARD, eventId: "$other", roomId: "!b", timestamp: 12 }]) store().addCard(card);
  // The request ID decides, not the reply: the answer points to $card, yet the newer card with
  // that ID gets it.
  expect(findCardForAnswer(store(), given("abcde"))).toBe(newer);
  // Without an ID only the reply is left, and $card lies in another room.
  expect(findCardForAnswer(store(), given(null, { roomId: "!b" }))).toBeNull();

  const elsewhere = given("abcde", { roomId: "!c" });
  unmatchedRequestAnswers.push(given("abcde"), elsewhere);
  // Takes out only what fits this card; the answer from the other room stays in the queue. The
  // time kept is that of sending, 50.
  applyQueuedAnswers(newer);
  expect([store().answers, store().answeredAt]).toEqual([{ $newer: "allow" }, { $newer: 50 }]);
  expect(unmatchedRequestAnswers).toEqual([elsewhere]);
});

test("an answer is read by what its card asked when it was sent, whichever comes first", () => {
  // Both edits carry the time 40: one still asks for approval, the other offers the choice.
  const edits = [REQUEST, CHOICE].map((request, place) => ({ ...CARD, eventId: `$${place}`, timestamp: 40, request }));
  store().addCard(CARD);
  const third = given("abcde", { answer: { requestId: "abcde", inReplyTo: null, typed: "3" } });
  // A "3" can't answer an approval, so it is queued until an edit gives it a meaning.
  offerAnswer(CARD, third);
  store().addEdit("$card", edits[0]!);
  applyQueuedAnswers(CARD);
  expect(store().answers).toEqual({});
  store().addEdit("$card", edits[1]!);
  // Sent at 60, after the answer of 50, so it has no say in how that is read: "3" stays choice 2
  // of the options asked at 40.
  store().addEdit("$card", { ...CARD, eventId: "$later", timestamp: 60 });
  applyQueuedAnswers(CARD);
  expect([store().answers, unmatchedRequestAnswers]).toEqual([{ $card: { choice: 2 } }, []]);
});

test.each<[AgentRequest, object, string]>([
  [REQUEST, { answer: "deny" }, "Denied"],
  [CHOICE, { choice: 2 }, "C"],
  [QUESTION, { text: "Left" }, "Left"],
  [QUESTION, { answer: "pass" }, "Passed"],
])("in one line, an answer to %j reads as what it says", (request, answer, expected) => {
  // The card has to be on file, as the answer holds only a number: choice 2 reads as "C".
  store().addCard({ ...CARD, request });
  const content = { body: "code abcde", ...reply, ...response(answer) };
  expect(getMessagePreviewText(content)).toBe(expected);
});

test("only those whom a card asks can answer it", () => {
  store().addCard(CARD);
  // Both answers go to the same card in turn: the stranger's leaves the store empty, the next one
  // is taken.
  const answers = [given("abcde", { by: "@bo:hs" }), given("abcde")].map((answer) => {
    applyAnswer(CARD, answer);
    return store().answers;
  });
  expect(answers).toEqual([{}, { $card: "allow" }]);
});

test("while a card waits, somebody else's with the same ID takes no answer", () => {
  // Newer than CARD and filed before it, so neither the later time nor the order of filing may let
  // it win.
  const copy = { ...CARD, eventId: "$copy", sender: "@m:hs", timestamp: 11 };
  for (const card of [copy, CARD]) store().addCard(card);
  const waiting = () => listWaitingCards(store(), ME, 60).map(({ card }) => card);
  expect(waiting()).toEqual([CARD]);
  expect(findCardForAnswer(store(), given("abcde"))).toBe(CARD);
  expect(findCardForAnswer(store(), given(null, { answer: { requestId: null, inReplyTo: "$copy" } }))).toBeNull();

  store().setAnswer("$card", "allow");
  // The own answer alone doesn't free the ID for the copy. That takes the agent's edit, which
  // closes the card at 55.
  expect(waiting()).toEqual([]);
  store().addEdit("$card", { ...CARD, eventId: "$edit", timestamp: 55, request: { ...REQUEST, state: "answered" } });
  expect(waiting()).toEqual([copy]);
  // Looked at again later, the answer still means the card that waited then.
  expect(findCardForAnswer(store(), given("abcde"))).toBe(CARD);
});

test("an answer shows at once, is taken back when it can't be sent, and a pass is remembered once it is", async () => {
  const sent: unknown[] = [];
  let status = 403;
  const fetchFn: typeof fetch = async (_url, request) => {
    // A request without a body fails in JSON.parse before it is noted, so `sent` holds only those
    // that carry one.
    sent.push(JSON.parse(String(request?.body)));
    return Response.json({ event_id: "$answer", errcode: "M_FORBIDDEN" }, { status });
  };
  const client = createClient({ baseUrl: "http://localhost", userId: ME, fetchFn });
  // Nothing is synced here, so the room is put into the store by hand, and the client is marked as
  // running without ever being started.
  client.store.storeRoom(new Room("!a", client, ME, { pendingEventOrdering: PendingEventOrdering.Detached }));
  setActiveClient(client);
  client.clientRunning = true;
  useSessionStore.setState({ userId: ME });

  // Not awaited yet: the next line shows that the answer is in the store before the server has
  // replied.
  const refused = answerRequestCard({ ...CARD, request: CHOICE }, { choice: 1 });
  expect(store().answers).toEqual({ $card: { choice: 1 } });
  await expect(refused).rejects.toThrow("403");
  await expect(passRequestCard(CARD)).rejects.toThrow("403");
  // Both refusals have taken back their answer, and a pass that failed isn't remembered.
  expect([store().answers, readPassedCards(ME)]).toEqual([{}, []]);

  status = 200;
  await passRequestCard({ ...CARD, threadId: "$root" });
  expect(readPassedCards(ME)).toEqual(["$card"]);
  expect(sent[0]).toMatchObject({ body: "2 abcde", "com.wyndlark.response": { v: 1, request_id: "abcde", choice: 1 } });
  expect(sent[2]).toMatchObject({ "m.relates_to": { event_id: "$root", "m.in_reply_to": { event_id: "$card" } } });

  // From a phone's notification, the failure shows at the card as well.
  status = 403;
  // Without both flags the answer from the notification would wait for the client until its time
  // limit.
  useSessionStore.setState({ clientReady: true, cryptoReady: true });
  // From here on Date.now() decides, for which 100 is long past. Only a card without an end still
  // waits.
  store().addCard({ ...CARD, eventId: "$open", request: { ...REQUEST, expires_at: Infinity } });
  await answerRequestFromNotification("$open", "allow");
  expect(useAnswerAttemptsStore.getState().failed).toEqual({ $open: "answer" });

  // Its time has run out since it was drawn.
  const redraw = vi.fn<() => void>();
  // Filed before the listener is added, so that the one call counted below is the redraw which
  // tryToAnswer asks for when it finds the card expired.
  store().addCard(CARD);
  useRequestCardsStore.subscribe(redraw);
  await tryToAnswer(CARD, "allow");
  // Still the four from before: two refused, one pass, and the one from the notification.
  expect(sent).toHaveLength(4);
  expect(redraw).toHaveBeenCalledOnce();
});
