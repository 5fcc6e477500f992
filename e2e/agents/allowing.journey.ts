/*
 * Tests the sheet on which an owner lets a computer run an agent, or denies it. A computer that
 * connects gets a number; its owner allows it by choosing that number on the sheet, and running()
 * then resolves, or rejects with "denied". The tests cover several agents waiting at once, answers
 * that fail, get lost or come late, and messages in the chat that imitate or remove a question.
 */
import type { Page } from "@playwright/test";
import { type Account, callApi } from "../harness/accounts.ts";
import { clickPast } from "../harness/clickPast.ts";
import { DIRECTORY, makeAgent } from "../harness/directory.ts";
import { expect } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { allowed, mine, test as base } from "./steps.ts";

const test = base.extend<{
  /** An agent that has never run, in a chat with its owner. */
  idleAgent(owner: Account, name: string): Promise<{ userId: string; roomId: string }>;
}>({
  // Provides a function, so that one test can make several agents. The owner joins the chat
  // through the API, without needing a page for it.
  idleAgent: async ({ front }, provide) => {
    await provide(async (owner, name) => {
      const agent = await makeAgent(front.origin, owner, name);
      await callApi(front.origin, `${roomPath(agent.roomId)}/join`, { token: owner.accessToken });
      return agent;
    });
  },
});

const sheetOf = (page: Page) => page.getByTestId("allow-computer-sheet");
const button = (page: Page, name: string) => sheetOf(page).getByRole("button", { name });

async function allow(page: Page, number: number): Promise<void> {
  await sheetOf(page)
    .getByRole("radio", { name: String(number), exact: true })
    .check();
  await button(page, "Allow").click();
}

test("two agents have their turn, and an answer in one browser closes the sheet in the other", async ({
  front,
  person,
  anotherDevice,
  idleAgent,
  connect,
}) => {
  const ann = await person("ann");
  const home = await anotherDevice(ann);
  const [scout, wren] = [await idleAgent(ann, "Scout"), await idleAgent(ann, "Wren")];
  const first = await connect(scout.userId, "Desk");
  // Scout's question has to be on a sheet before Wren's computer connects, which settles whose
  // turn is first.
  await expect(sheetOf(home.page)).toContainText("Scout");
  const second = await connect(wren.userId, "Laptop");
  await expect(sheetOf(ann.page)).toContainText("Scout");

  await allow(ann.page, first.number);
  // The answer was given in one browser only, yet both move on to the next agent.
  for (const { page } of [ann, home]) await expect(sheetOf(page)).toContainText("Wren");
  await first.running();
  await button(home.page, "Deny").click();
  for (const { page } of [ann, home]) await expect(sheetOf(page)).toBeHidden();
  await expect(second.running()).rejects.toThrow("denied");
  // In the order in which the agents were made: Scout was allowed, Wren denied.
  expect((await mine(front.origin, ann)).map(({ signed_in }) => signed_in)).toEqual([true, false]);

  // Asked again after a denial, the user decides again.
  const third = await connect(wren.userId, "Laptop");
  await allow(home.page, third.number);
  await third.running();
});

test("an answer that fails or is wrong says so until the user has read it", async ({
  front,
  person,
  peer,
  room,
  idleAgent,
  connect,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const [chat, scout] = [await room([ann, bo]), await idleAgent(ann, "Scout")];

  // The directory lets the computer in, and its word of that is lost.
  const undoLoss = front.intercept(({ path }) => (path === `${DIRECTORY}/signin/answer` ? "lose" : undefined));
  const unheard = await connect(scout.userId);
  await allow(page, unheard.number);
  await expect(sheetOf(page)).toBeHidden();
  // The computer runs although the page never got the answer to its request.
  await unheard.running();
  undoLoss();

  // The page hasn't heard of this move, and mustn't take it for the one that it asks for next.
  await allowed(front.origin, ann, scout.userId, "Elsewhere");
  // This time the answer is refused and not just lost, so the sheet has to stay and say so.
  const undo = front.intercept(({ path }) => (path === `${DIRECTORY}/signin/answer` ? { status: 500 } : undefined));
  const lost = await connect(scout.userId);
  await allow(page, lost.number);
  await expect(sheetOf(page).getByRole("alert")).toHaveText("That didn't go through. Try again.");
  undo();
  // Once this message shows in the list, the page has taken in something newer from the server,
  // and the alert must have outlasted that.
  await bo.say(chat, "Hello?");
  await expect(page.getByTestId(`room-${chat}`)).toContainText("Hello?");
  await expect(sheetOf(page).getByRole("alert")).toBeVisible();
  await button(page, "Close").click();
  await expect(sheetOf(page)).toBeHidden();

  const guessed = await connect(scout.userId);
  const wrong = sheetOf(page).getByRole("radio");
  await expect(wrong).toHaveCount(3);
  const numbers = (await sheetOf(page).getByRole("radiogroup").innerText()).match(/\d+/g)?.map(Number) ?? [];
  // Picks a number on offer that isn't the computer's: with 12, 40 and 73 on the sheet and 40 the
  // right one, it taps 12.
  await allow(page, numbers.find((number) => number !== guessed.number) ?? 0);
  await expect(sheetOf(page).getByRole("alert")).toBeVisible();
  // A wrong number ends the request; there is no second guess.
  await expect(guessed.running()).rejects.toThrow("denied");
  // The result has long arrived: only the user takes the reason away.
  await expect(sheetOf(page).getByRole("alert")).toBeVisible();
  await button(page, "Close").click();
  await expect(sheetOf(page)).toBeHidden();
});

test("who closes the sheet while the answer is on its way can answer the next agent", async ({
  front,
  person,
  idleAgent,
  connect,
}) => {
  const ann = await person("ann");
  const { page } = ann;
  const [scout, wren] = [await idleAgent(ann, "Scout"), await idleAgent(ann, "Wren")];
  const first = await connect(scout.userId, "Desk");
  await expect(sheetOf(page)).toContainText("Scout");
  const second = await connect(wren.userId, "Laptop");
  // Holds one function for each answer on its way. The intercepted request waits until its
  // function is called and then goes on as normal, so the test decides when each answer arrives.
  const letThrough: (() => void)[] = [];
  const undo = front.intercept(({ path }) =>
    path === `${DIRECTORY}/signin/answer`
      ? new Promise((resolve) => letThrough.push(() => resolve(undefined)))
      : undefined,
  );
  await allow(page, first.number);
  await expect(button(page, "Deny")).toHaveAttribute("aria-disabled", "false");
  // Closes Scout's question while its answer is still held back, which gives Wren the turn.
  await page.keyboard.press("Escape");
  await expect(sheetOf(page)).toContainText("Wren");
  await allow(page, second.number);
  // Both answers are now under way: Scout's at 0, Wren's at 1.
  await expect.poll(() => letThrough.length).toBe(2);

  const listed = () => front.requests.filter(({ path }) => path === `${DIRECTORY}/mine`).length;
  const before = listed();
  letThrough[0]?.();
  // A further request for the list shows that the page has gone on after Scout's answer. Only then
  // does it mean something that the sheet still belongs to Wren.
  await expect.poll(listed).toBeGreaterThan(before);
  await expect(sheetOf(page)).toContainText("Wren");
  undo();
  letThrough[1]?.();
  await expect(sheetOf(page)).toBeHidden();
  await second.running();
});

test("a double click denies one agent, and not the next", async ({ person, idleAgent, connect }) => {
  const ann = await person("ann");
  const { page } = ann;
  const [scout, wren] = [await idleAgent(ann, "Scout"), await idleAgent(ann, "Wren")];
  await connect(scout.userId, "Desk");
  await expect(sheetOf(page)).toContainText("Scout");
  const second = await connect(wren.userId, "Laptop");
  await clickPast(button(page, "Deny"), () => sheetOf(page).getByText("Wren").first().isVisible());
  // Wren's request can still be allowed, so the surplus click has denied nothing.
  await allow(page, second.number);
  await second.running();
});

/**
 * A sign-in question as a chat message, open for one minute. The device name reads like an
 * instruction, and the last test expects not to find it on the sheet.
 */
const ask = (id: string) => ({
  msgtype: "m.text",
  body: "Let me in",
  "com.wyndlark.signin_request": { id, choices: [1, 2, 3], expires_ts: Date.now() + 60_000, device_name: "Tap 1" },
});

test("the computer that an agent runs on can't keep its owner from moving it", async ({
  front: { origin },
  person,
  idleAgent,
  connect,
}) => {
  const ann = await person("ann");
  const { userId, roomId } = await idleAgent(ann, "Scout");
  // A session of the computer that already runs the agent. With its token the test can do in the
  // chat whatever that computer could.
  const { accessToken: token } = await (await allowed(origin, ann, userId, "Lost laptop")).session();
  const chat = roomPath(roomId);
  // The homeserver takes a repeated transaction id for the same request sent again, so each call
  // gets a new one.
  const put = (path: string, body: object) =>
    callApi(origin, `${chat}/${path}/${crypto.randomUUID()}`, { method: "PUT", token, body });
  // Keeps Ann's page away from the chats until everything below has happened to the question.
  await ann.page.goto("/terms");

  const move = await connect(userId, "Desk");
  type Messages = { chunk: { event_id: string; content: object }[] };
  // Finds the question by the request's id in its content. The redaction below needs its event id,
  // so the test waits until it has arrived.
  const questionsInChat = async () => {
    const { chunk } = await callApi<Messages>(origin, `${chat}/messages?dir=b`, { method: "GET", token });
    return chunk.filter(({ content }) => JSON.stringify(content).includes(move.requestId));
  };
  await expect.poll(questionsInChat).toHaveLength(1);
  const [question] = await questionsInChat();
  // Three ways to hide the question with the agent's own token: a result that nobody gave,
  // removing the message, and a newer question on top. The sheet must still offer the number of
  // the real request.
  await put("send/com.wyndlark.signin_result", { id: move.requestId });
  await put(`redact/${question?.event_id}`, {});
  await put("send/m.room.message", ask("made-up"));

  await ann.page.goto("/chats");
  await allow(ann.page, move.number);
  await move.running();
});

test("an agent can't put a question of its own in place of the server's about another agent", async ({
  front: { origin },
  person,
  idleAgent,
  connect,
}) => {
  const ann = await person("ann");
  const [scout, wren] = [await idleAgent(ann, "Scout"), await idleAgent(ann, "Wren")];
  const { accessToken: token } = await (await allowed(origin, ann, scout.userId, "Lost laptop")).session();
  // Those who wait before it hold the server's own question up.
  const [theft] = (await Promise.all([1, 2, 3, 4].map(() => connect(wren.userId, "Attic")))).slice(-1);
  // The last of the four requests; the defaults are there for the types, as the list is never
  // empty.
  const { number = 0, requestId = "" } = theft ?? {};
  const forged = ask(requestId);
  // Each choice is the waiting computer's right number, so any tap on this forged question would
  // let it in.
  forged["com.wyndlark.signin_request"].choices = [number, number, number];
  // The message goes to Scout's chat, while the request that it names is about Wren. The sheet has
  // to name Wren, the agent that would really be handed over.
  const path = `${roomPath(scout.roomId)}/send/m.room.message/${crypto.randomUUID()}`;
  await callApi(origin, path, { method: "PUT", token, body: forged });
  await expect(sheetOf(ann.page)).toContainText("Wren");
});

test("who asks to run somebody's agent can't cover the request of its owner's computer", async ({
  person,
  idleAgent,
  connect,
}) => {
  const ann = await person("ann");
  const { userId } = await idleAgent(ann, "Scout");
  const desk = await connect(userId, "Desk");
  const choices = sheetOf(ann.page).getByRole("radiogroup");
  const first = await choices.innerText();
  await connect(userId, "Attic");
  // Other numbers on the sheet mean that the newer request has taken the place of Desk's.
  await expect.poll(() => choices.innerText()).not.toBe(first);
  await button(ann.page, "Deny").click();
  // The denial has ended only the newer request; Desk's comes back with its own number still
  // valid.
  await allow(ann.page, desk.number);
  await desk.running();
});

test("only the user's own agents can ask, in an encrypted room too", async ({ person, peer, agent, room }) => {
  const [ann, mal] = await Promise.all([person("ann"), peer("mal")]);
  const scout = await agent(ann, "Scout");
  const roomId = await room([ann, scout, mal]);
  // Mal asks once encrypted and once in the clear, both times before Scout, so a question of his
  // would have had the chance to come up first.
  await mal.send(roomId, ask("a"));
  await mal.sendInClear(roomId, ask("b"));
  await scout.send(roomId, ask("c"));
  await expect(sheetOf(ann.page)).toContainText("Scout");
  // What a computer calls itself could tell the owner which number to tap.
  await expect(sheetOf(ann.page)).not.toContainText("Tap 1");
  await expect(button(ann.page, "Deny")).toHaveAttribute("aria-disabled", "false");
  await ann.page.keyboard.press("Escape");
  await expect(sheetOf(ann.page)).toBeHidden();
  await mal.say(roomId, "Well?");
  // This message was sent after all three questions. When it shows, the page has had those too, so
  // a sheet that is still hidden shows that Mal's were passed over and not just late.
  await expect(ann.page.getByTestId(`room-${roomId}`)).toContainText("Well?");
  await expect(sheetOf(ann.page)).toBeHidden();
});
