/*
 * Puts request cards into awkward situations: a card far up in the chat, two devices answering at
 * the same moment, a reload while an answer is on its way, an edit during typing, a press just
 * after expiry and a server that doesn't reply. An agent posts the cards, a person's page answers
 * them, and the answers are checked from the agent's side as texts such as "yes" followed by the
 * request id. Where the card's final wording is left open, its text is printed and not asserted.
 */
import { composerOf, openChat, write } from "../bubble/bubbles.ts";
import { test } from "../harness/agents.ts";
import { expect } from "../harness/journey.ts";
import { cardIn, cardOf, openWaiting, request, waitingCard, waitingRow } from "../cards/cards.ts";

test("read long ago", async ({ person, agent, room }) => {
  const ann = await person("ann");
  const heron = await agent(ann, "Heron");
  const roomId = await room([ann, heron], { name: "Harbour" });
  const { page } = ann;
  await openChat(page, roomId);
  const eventId = await heron.send(roomId, cardOf(request("Old one?", ann)));
  const answered = request("Answered?", ann);
  // Two requests go out and just this one gets an answer, so the waiting page at the end has to
  // show the other one alone.
  await heron.send(roomId, cardOf(answered));
  await expect(cardIn(page, eventId)).toBeVisible();
  // Answers by typing the text into the composer instead of pressing a button. The agent must have
  // it before the six lines follow, so they are sure to come after the answer.
  await write(page, `yes ${answered.id}`);
  await heron.waitFor(roomId, `yes ${answered.id}`);
  for (let n = 0; n < 6; n += 1) await heron.say(roomId, `Line ${n}`);
  await expect(page.getByText("Line 5").last()).toBeVisible();
  await page.waitForTimeout(4000);
  await page.goto("/chats/waiting");
  await expect(page.getByTestId("waiting-card")).toHaveText(/Old one/);
  // `toHaveCount` passes as soon as the count is right, so a check without this pause could miss a
  // second card that turns up late.
  await page.waitForTimeout(3000);
  await expect(page.getByTestId("waiting-card")).toHaveCount(1);
});

test("two devices at once, and a reload in between", async ({ person, anotherDevice, agent, room, front }) => {
  const ann = await person("ann");
  const heron = await agent(ann, "Heron");
  const roomId = await room([ann, heron], { name: "Harbour" });
  const { page: phone } = await anotherDevice(ann, { phone: true });
  const { page } = ann;
  await Promise.all([openChat(page, roomId), openChat(phone, roomId)]);
  const asked = request("Both?", ann);
  const eventId = await heron.send(roomId, cardOf(asked));
  // Both cards have to be drawn before the presses, or one device might already know the other's
  // answer.
  await Promise.all([cardIn(page, eventId).waitFor(), cardIn(phone, eventId).waitFor()]);
  // Desk allows while phone denies. `tap` needs a browser context with touch, so the second device
  // is opened with `phone: true`.
  await Promise.all([
    cardIn(page, eventId).getByRole("button", { name: "Allow" }).click(),
    cardIn(phone, eventId).getByRole("button", { name: "Deny" }).tap(),
  ]);
  // Both answers are expected in the room, because neither device holds its own back for the
  // other. Which one the cards settle on is printed below.
  await heron.waitFor(roomId, `yes ${asked.id}`);
  await heron.waitFor(roomId, `no ${asked.id}`);
  await page.waitForTimeout(2000);
  console.log("desk", await cardIn(page, eventId).innerText(), "| phone", await cardIn(phone, eventId).innerText());
  console.log(await heron.texts(roomId));

  // A reload in the middle of an answer.
  const second = request("Reload?", ann);
  const secondId = await heron.send(roomId, cardOf(second));
  await cardIn(page, secondId).waitFor();
  // Resolves when the page's send request reaches the front, so the reload is certain to come
  // after the answer has left the page.
  const held = Promise.withResolvers<void>();
  // Returning undefined lets a request pass, while returning an object answers it in the server's
  // place. Sends get a 503 until `undo`, and other traffic such as syncing goes on.
  const undo = front.intercept(async ({ path }) => {
    if (!path.includes("/send/")) return undefined;
    held.resolve();
    return { status: 503 };
  });
  await cardIn(page, secondId).getByRole("button", { name: "Allow" }).click();
  await held.promise;
  await page.reload();
  // Sends can succeed again from here on. The texts printed at the end show whether the answer
  // arrived not at all, once or several times.
  undo();
  await cardIn(page, secondId).waitFor();
  await page.waitForTimeout(3000);
  console.log("after reload", await cardIn(page, secondId).innerText());
  console.log((await heron.texts(roomId)).filter((text) => text.includes(second.id)));
});

test("the server hangs; an edit while typing; a late finger", async ({ person, agent, room, front }) => {
  const ann = await person("ann");
  const heron = await agent(ann, "Heron");
  const roomId = await room([ann, heron], { name: "Harbour" });
  const { page } = ann;
  await openChat(page, roomId);
  const asked = request("What name?", ann, { kind: "question" });
  const eventId = await heron.send(roomId, cardOf(asked));
  const field = cardIn(page, eventId).getByTestId("agent-card-answer-field");
  await field.click();
  await page.keyboard.type("Pier sev");
  // Leaves the caret before the last letter, as in "Pier se|v". If the edit keeps field and caret
  // alone, the X typed later gives "Pier seXv"; a caret thrown to the end would give "Pier sevX".
  await page.keyboard.press("ArrowLeft");
  // Spreading `asked` keeps the request id, so the edit changes the wording of the same request
  // and doesn't open a new one.
  await heron.edit(roomId, eventId, cardOf({ ...asked, title: "What new name?", details: "For the **pier**" }));
  await expect(cardIn(page, eventId)).toContainText("What new name?");
  await expect(field).toBeFocused();
  await page.keyboard.type("X");
  console.log("typed", await field.inputValue());

  // Late finger: expired by the clock, not drawn yet.
  const short = request("Quick?", ann, { expires_at: Date.now() + 9000 });
  const shortId = await heron.send(roomId, cardOf(short));
  const allow = cardIn(page, shortId).getByRole("button", { name: "Allow" });
  await allow.waitFor();
  // The wait runs inside the page, so the press comes a few milliseconds after expiry by the
  // page's own clock, without a round trip in between. The DOM `click()` also skips Playwright's
  // checks, which would wait for the button to be ready.
  await allow.evaluate(async (button: HTMLElement, at) => {
    while (Date.now() <= at) await new Promise((r) => setTimeout(r, 5));
    button.click();
  }, short.expires_at as number);
  await page.waitForTimeout(1500);
  console.log("late", await cardIn(page, shortId).innerText());
  // Filtered by the request id, so an empty list means that the late press sent no answer.
  console.log((await heron.texts(roomId)).filter((text) => text.includes(short.id)));

  const late = request("Hangs?", ann);
  const lateId = await heron.send(roomId, cardOf(late));
  await cardIn(page, lateId).waitFor();
  // A send is held for 60 s, longer than the 50 s allowed for "Couldn't send" below. The message
  // must therefore come from the page's own time limit and can't be caused by the 504.
  const undo = front.intercept(async ({ path }) => {
    if (!path.includes("/send/")) return undefined;
    await new Promise((r) => setTimeout(r, 60_000));
    return { status: 504 };
  });
  const t = Date.now();
  await cardIn(page, lateId).getByRole("button", { name: "Allow" }).click();
  await page.waitForTimeout(500);
  console.log("hanging", await cardIn(page, lateId).innerText());
  await expect(cardIn(page, lateId)).toContainText("Couldn't send", { timeout: 50_000 });
  console.log("gave up after", Date.now() - t);
  undo();
});
