/*
 * Follows an agent's request cards from being asked to being settled, through buttons, options,
 * written answers, the chat's own composer and dismissal. An answer goes out as a message with a
 * readable body, such as "yes" and the request's id, so the tests compare what the card shows with
 * what the agent receives. Later tests put trouble in between: a withdrawn request, a client that
 * has let go, refused or lost sends and held syncs. The last watches the layout while an answer
 * grows.
 */
import { composerOf, openChat, rowOf, write } from "../bubble/bubbles.ts";
import { test } from "../harness/agents.ts";
import { comeBackTo } from "../harness/comeBackTo.ts";
import { holdSyncs } from "../harness/holdSyncs.ts";
import { expect, expectChats } from "../harness/journey.ts";
import { isSend } from "../sending/chatOfTwo.ts";
import { cardIn, cardOf, openWaiting, request, waitingCard, waitingRow } from "./cards.ts";

test("every kind of answer reaches the agent and settles the card on both devices", async ({
  person,
  anotherDevice,
  agent,
  room,
}) => {
  const ann = await person("ann");
  const heron = await agent(ann, "Heron");
  const roomId = await room([ann, heron], { name: "Harbour" });
  const { page: phone } = await anotherDevice(ann, { phone: true });
  const { page } = ann;
  await Promise.all([openChat(page, roomId), openChat(phone, roomId)]);
  // A trial click waits until the composer could be clicked but doesn't click it, so both devices
  // are ready before the first card is sent.
  for (const device of [page, phone]) await composerOf(device).click({ trial: true });

  // Returns once the card is visible on both devices, as the steps below answer on one and look at
  // the other.
  const ask = async (title: string, fields?: object) => {
    const asked = request(title, ann, fields);
    const eventId = await heron.send(roomId, cardOf(asked));
    await Promise.all([expect(cardIn(page, eventId)).toBeVisible(), expect(cardIn(phone, eventId)).toBeVisible()]);
    return { id: asked.id, asked, eventId, card: cardIn(page, eventId), onPhone: cardIn(phone, eventId) };
  };
  const options = { kind: "choice", options: ["Frankfurt", "Singapore"] };

  const allowed = await ask("Run the migration?");
  await allowed.card.getByRole("button", { name: "Allow" }).click();
  await expect(allowed.card.getByTestId("agent-card-outcome")).toContainText(/^Allowed by you · \d/);
  await expect(allowed.onPhone.getByTestId("agent-card-outcome")).toContainText(/^Allowed by you · \d/);
  const answer = await heron.waitFor(roomId, `yes ${allowed.id}`);
  expect(answer).toMatchObject({ sender: ann.userId, encrypted: true });
  // The answer is given twice, as text and as structured content, and it replies to the card's
  // event.
  expect(answer.content).toMatchObject({
    "m.relates_to": { "m.in_reply_to": { event_id: allowed.eventId } },
    "com.wyndlark.response": { v: 1, request_id: allowed.id, answer: "allow" },
  });

  const denied = await ask("Delete the copies?");
  await denied.onPhone.getByRole("button", { name: "Deny" }).tap();
  await expect(denied.card.getByTestId("agent-card-outcome")).toContainText("Denied by you");
  await heron.waitFor(roomId, `no ${denied.id}`);

  const chosen = await ask("Which region?", options);
  // The edit adds a third option to the card that is already shown. `nth(2)` counts from zero and
  // the answer from one, so picking Oslo sends "3" and the id.
  await heron.edit(roomId, chosen.eventId, cardOf({ ...chosen.asked, options: [...options.options, "Oslo"] }));
  await chosen.card.getByTestId("agent-card-option").nth(2).click();
  await expect(chosen.onPhone.getByTestId("agent-card-outcome")).toContainText("You chose: Oslo");
  await heron.waitFor(roomId, `3 ${chosen.id}`);

  const worded = await ask("What name?", { kind: "question" });
  await expect(worded.card.getByRole("button", { name: "Send" })).toBeDisabled();
  const field = worded.card.getByTestId("agent-card-answer-field");
  await field.focus();
  // Pasted, as a whole script can be.
  await page.keyboard.insertText("x".repeat(2001));
  await expect(worded.card).toContainText("2,001 / 2,000");
  await expect(worded.card.getByRole("button", { name: "Send" })).toBeDisabled();
  // One character over the limit, Enter must neither send the text nor shorten or clear it.
  await field.press("Enter");
  await expect(field).toHaveValue("x".repeat(2001));
  await field.fill("");
  // The space before "cd" and the one after "make" are trimmed from the answer, while the line
  // breaks inside it stay. Shift+Enter adds a line and Enter sends.
  await page.keyboard.insertText(" cd pier # the old one\nls");
  await field.press("Shift+Enter");
  await page.keyboard.type("make ");
  await field.press("Enter");
  const script = "cd pier # the old one\nls\nmake";
  await expect(worded.onPhone.getByTestId("agent-card-answer")).toHaveText(`"${script}"`);
  expect((await heron.waitFor(roomId, `${worded.id}: ${script}`)).content).toMatchObject({
    "com.wyndlark.response": { text: script },
  });

  const typed = await ask("Which pier?", options);
  // Written in the chat rather than on the card, it still settles the card: 2 is the second
  // option, Singapore.
  await write(page, `2 ${typed.id}`);
  for (const card of [typed.card, typed.onPhone]) await expect(card).toContainText("You chose: Singapore");
  // The answers given on cards so far must not appear as bubbles of their own. Only the typed one
  // does.
  await expect(page.locator(".bubble")).toHaveText([`2 ${typed.id}`]);

  const passed = await ask("Paint the boat?");
  await openWaiting(page);
  await waitingCard(page, "Paint the boat?").getByTestId("button-dismiss-card").click();
  await expect(page.getByTestId("waiting-for-you-page")).toContainText("Nothing is waiting for you");
  await expect(waitingRow(page)).toBeHidden();
  await expect(passed.onPhone.getByTestId("agent-card-outcome")).toContainText("Passed by you");
  await heron.waitFor(roomId, `Passed (${passed.id})`);

  // After the reload the outcomes have to be restored, not just remembered by the running page.
  await page.reload();
  await expect(page.getByTestId("waiting-for-you-page")).toContainText("Nothing is waiting for you");
  await openChat(page, roomId);
  await expect(composerOf(page)).toBeVisible();
  await expect(cardIn(page, allowed.eventId)).toContainText("Allowed by you");
  await expect(cardIn(page, chosen.eventId)).toContainText("You chose: Oslo");
  await expect(cardIn(page, passed.eventId)).toContainText("Passed by you");
});

test("an agent that stops waiting takes no words away, and what it asks anew takes another answer", async ({
  person,
  agent,
  room,
}) => {
  const ann = await person("ann");
  const heron = await agent(ann, "Heron");
  const roomId = await room([ann, heron], { name: "Harbour" });
  const { page } = ann;
  const asked = request("What name?", ann, { kind: "question" });
  const eventId = await heron.send(roomId, cardOf(asked));
  const card = cardIn(page, eventId);
  const field = card.getByTestId("agent-card-answer-field");
  // Each change starts from the original `asked`, not from the previous edit. One that gives only
  // a title therefore drops the withdrawal or the answer sent before it, and the card is open
  // again.
  const change = (fields: object) => heron.edit(roomId, eventId, cardOf({ ...asked, ...fields }));
  await openChat(page, roomId);
  // The box is as high as its text, also once the window is narrow.
  await field.fill("Any name will do. ".repeat(5));
  await page.setViewportSize({ width: 390, height: 800 });
  // Zero means that no line is hidden. The narrow window breaks the text into more lines, so the
  // height has to be worked out again without any typing.
  await expect.poll(() => field.evaluate((box) => box.scrollHeight - box.clientHeight)).toBe(0);
  await page.setViewportSize({ width: 1280, height: 800 });
  await field.fill("");
  await field.click();
  await page.keyboard.type("Pier");
  await change({ state: "withdrawn", withdrawn_reason: "stopped" });
  await expect(card).toContainText("The agent stopped waiting");
  // The withdrawal arrives in the middle of the typing. The field keeps "Pier" and takes the rest,
  // and only sending is barred.
  await page.keyboard.type(" 7");
  await expect(card.getByRole("button", { name: "Send" })).toBeDisabled();
  await change({ title: "What name, please?" });
  // The new title in the waiting row shows that the edit has arrived. Enter pressed before that
  // would meet a card that is still withdrawn.
  await expect(waitingRow(page)).toContainText("What name, please?");
  await field.press("Enter");
  await expect(card.getByTestId("agent-card-answer")).toHaveText('"Pier 7"');
  await expect(field).toBeHidden();
  await heron.waitFor(roomId, `${asked.id}: Pier 7`);

  // The agent confirms the first answer and then asks again under the same id and event. Having
  // answered that id once must not block "Pier 8".
  await change({ state: "answered", answer: { text: "Pier 7" }, answered_by: ann.userId });
  await change({ title: "That one is taken. Another?" });
  await openWaiting(page);
  const again = waitingCard(page, "That one is taken").getByTestId("agent-card-answer-field");
  await again.fill("Pier 8");
  await again.press("Enter");
  await expect(again).toBeHidden();
  await heron.waitFor(roomId, `${asked.id}: Pier 8`);
});

test("what is pressed right after a look at another tab goes out, though the client comes back later", async ({
  person,
  agent,
  room,
}) => {
  const ann = await person("ann");
  const heron = await agent(ann, "Heron");
  const roomId = await room([ann, heron], { name: "Harbour" });
  const asked = request("Run the migration?", ann);
  const { page } = ann;
  const card = cardIn(page, await heron.send(roomId, cardOf(asked)));
  const ahoy = await heron.say(roomId, "Ahoy");
  // Gives the message a reaction button for ann to press later.
  await heron.react(roomId, ahoy, "🚀");
  await openChat(page, roomId);
  const reaction = rowOf(page, ahoy).getByRole("button", { name: "🚀" });
  await expect(reaction).toBeVisible();
  const other = await page.context().newPage();
  await comeBackTo(other);
  await other.goto("/chats");
  await expectChats(other);
  // By then the first has let go.
  await expect.poll(() => page.workers().length).toBe(0);

  await comeBackTo(page);
  // Both presses follow the return at once, with no wait for the client, so they have to be kept
  // until it can send them.
  await reaction.click();
  await card.getByRole("button", { name: "Allow" }).click();
  await heron.waitFor(roomId, `yes ${asked.id}`);
  await heron.waitFor(roomId, ({ type, sender }) => type === "m.reaction" && sender === ann.userId);
  await expect(card).toContainText("Allowed by you");
  await expect(page.getByRole("alert")).toHaveCount(0);
});

test("an answer that can't be sent is taken back, and the card says so in the chat and among what waits", async ({
  person,
  agent,
  room,
  front,
}) => {
  const ann = await person("ann");
  const heron = await agent(ann, "Heron");
  const roomId = await room([ann, heron], { name: "Harbour" });
  const { page } = ann;
  const eventId = await heron.send(roomId, cardOf(request("Run the migration?", ann)));
  await heron.send(roomId, cardOf(request("What name?", ann, { kind: "question" })));
  await openChat(page, roomId);
  await expect(cardIn(page, eventId)).toBeVisible();

  // Only paths with "/send/" are refused, so the page goes on receiving while its answers fail.
  // The returned function lifts the refusal.
  const unblock = front.intercept(({ path }) => (path.includes("/send/") ? { status: 403 } : undefined));
  await cardIn(page, eventId).getByRole("button", { name: "Allow" }).click();
  await expect(cardIn(page, eventId)).toContainText("Couldn't send. Try again.");
  // The failed Allow is undone, which leaves the other choice open too.
  await expect(cardIn(page, eventId).getByRole("button", { name: "Deny" })).toBeEnabled();

  await openWaiting(page);
  const question = waitingCard(page, "What name?");
  await question.getByTestId("agent-card-answer-field").fill("Pier 7");
  await question.getByRole("button", { name: "Send" }).click();
  await expect(question).toContainText("Couldn't send. Try again.");
  await page.reload();
  // The unsent words outlive the reload, so they needn't be typed again.
  await expect(question.getByTestId("agent-card-answer-field")).toHaveValue("Pier 7");
  const approval = waitingCard(page, "Run the migration?");
  await approval.getByTestId("button-dismiss-card").click();
  await expect(approval).toContainText("Couldn't dismiss it. Try again.");
  // The card names the action that failed last, not the earlier failed Allow.
  await expect(approval).not.toContainText("Couldn't send");

  unblock();
  await question.getByRole("button", { name: "Send" }).click();
  await expect(question).toBeHidden();
  await heron.waitFor(roomId, ({ content }) => String(content.body).endsWith(": Pier 7"));
  // Once sending works again, neither the refused Allow nor the refused dismissal may follow by
  // itself.
  expect((await heron.texts(roomId)).filter((text) => /^yes|Passed/.test(text))).toEqual([]);
});

test("an answer that only seemed lost is the one that counts", async ({ person, agent, room, front }) => {
  const ann = await person("ann");
  const heron = await agent(ann, "Heron");
  const roomId = await room([ann, heron], { name: "Harbour" });
  const { page } = ann;
  const asked = request("Delete the copies?", ann);
  const eventId = await heron.send(roomId, cardOf(asked));
  await openChat(page, roomId);
  const card = cardIn(page, eventId);
  await expect(card).toBeVisible();

  // With syncs held the page can't see its own answer come back from the room, so the card must
  // report a failure first.
  const release = await holdSyncs(page, () => heron.say(roomId, "Well?"));
  let sends = 0;
  // The counter sets the first send apart, which gets "lose", from any repeat, which gets "drop".
  // Other requests yield undefined and aren't counted.
  const mend = front.intercept((sent) => (isSend(sent) ? ((sends += 1) === 1 ? "lose" : "drop") : undefined));
  await card.getByRole("button", { name: "Allow" }).click();
  await expect(card).toContainText("Couldn't send. Try again.");
  mend();
  // Deny is pressed after the first answer seemed to fail, yet the card has to settle on Allowed,
  // and before `release` lets the syncs through.
  await card.getByRole("button", { name: "Deny" }).click();
  await expect(card.getByTestId("agent-card-outcome")).toContainText("Allowed by you");
  release();
  await heron.waitFor(roomId, `yes ${asked.id}`);
  expect(await heron.texts(roomId)).not.toContain(`no ${asked.id}`);
});

test("a long answer keeps its end and its button in sight while it is written", async ({ person, agent, room }) => {
  const ann = await person("ann");
  const { page } = ann;
  const heron = await agent(ann, "Heron");
  const roomId = await room([ann, heron], { name: "Harbour", encrypted: false });
  // Six messages of eight lines fill the chat, so that the growing card has to compete for room.
  for (let count = 1; count <= 6; count += 1) await heron.say(roomId, `Line ${count}\n`.repeat(8));
  await openChat(page, roomId);
  const card = cardIn(page, await heron.send(roomId, cardOf(request("Which commands?", ann, { kind: "question" }))));
  await card.getByTestId("agent-card-answer-field").focus();
  // Nine line breaks leave the cursor on an empty tenth line. Typing "all" there adds no height,
  // so the button's place must stay exactly the same.
  await page.keyboard.insertText("make\n".repeat(9));
  const send = card.getByRole("button", { name: "Send" });
  await expect(send).toBeInViewport({ ratio: 1 });
  const place = await send.boundingBox();
  await page.keyboard.type("all");
  expect(await send.boundingBox()).toEqual(place);
});
