/*
 * Follows a text from the keys into the message box to the event that another member of the room
 * receives. The journeys cover mentions, drafts, edits, replies, Markdown and typing notices, and
 * most compare two sides: the value of the box in ann's page and the content that bo's client
 * gets. Reloads and visits to other chats stand between writing and sending, to show which state
 * survives them. Where the page keyboard types instead of a locator, the place where the
 * characters land is itself the check for focus.
 */
import type { Locator, Page } from "@playwright/test";
import { expectAccessible } from "../harness/accessible.ts";
import { makeAccount } from "../harness/accounts.ts";
import { expect } from "../harness/journey.ts";
import { choose, row, rows, test, write } from "../sending/chatOfTwo.ts";
import { wheel } from "../timeline/timeline.ts";

/**
 * With a thread open there are two boxes and the last is the thread's; without one it is the
 * chat's. The locator looks anew at each use, so the same variable can mean another box once a
 * thread opens or closes.
 */
const boxOf = (page: Page) => page.getByTestId("input-message").last();
/**
 * The name goes in unescaped, which fits user names but not a name with an ampersand or an angle
 * bracket.
 */
const linkTo = (userId: string, name: string) => `<a href="https://matrix.to/#/${userId}">@${name}</a>`;

test("a mention follows the text, outlasts a reload and an edit, and arrives as a link", async ({ chat }) => {
  const { page, bo, roomId } = chat;
  const box = boxOf(page);
  // Typed key by key with a capital letter, while the user name begins with a small one: the
  // search for names ignores case.
  await box.pressSequentially("@B");
  await expect(page.getByTestId("mention-autocomplete").getByRole("option")).toHaveCount(1);
  await expectAccessible(page);
  // The Enter that confirms an input method's candidate neither picks nor sends.
  await box.dispatchEvent("keydown", { key: "Enter", isComposing: true });
  await box.dispatchEvent("keydown", { key: "Enter", keyCode: 229 });
  await expect(box).toHaveValue("@B");
  await box.press("Enter");
  await page.keyboard.type("please check");
  // Text typed in front moves the mention six characters to the right. If its stored place didn't
  // move along, the link in the sent HTML would cover the wrong words.
  await box.press("Home");
  await page.keyboard.type("Q & A ");

  await page.reload();
  const text = `Q & A @${bo.username} please check`;
  await expect(box).toHaveValue(text);
  await box.press("Enter");
  // The ampersand is escaped in the HTML only; the plain body keeps it as typed.
  const html = `Q &amp; A ${linkTo(bo.userId, bo.username)} please check`;
  const mentions = { user_ids: [bo.userId] };
  expect((await bo.waitFor(roomId, text)).content).toMatchObject({ formatted_body: html, "m.mentions": mentions });

  // An edit borrows the box from the draft that is in it. The draft has to return both when the
  // edit is cancelled and when it is sent.
  await box.fill("half-written");
  await choose(page, "please check", "Edit");
  await expect(box).toHaveValue(text);
  await page.getByTestId("button-cancel-edit").click();
  await expect(box).toHaveValue("half-written");
  await expect(box).toBeFocused();

  await choose(page, "please check", "Edit");
  await expect(box).toBeFocused();
  await page.keyboard.type(" now");
  await box.press("Enter");
  // The edit is found by its new content and not by its text, since the original message is in the
  // room too.
  const edit = await bo.waitFor(roomId, ({ content }) => "m.new_content" in content);
  expect(edit.content["m.new_content"]).toMatchObject({ formatted_body: `${html} now`, "m.mentions": mentions });
  await expect(box).toHaveValue("half-written");
});

test("each chat and each thread has its own draft", async ({ person, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const [one, other] = [await room([ann, bo], { name: "One" }), await room([ann, bo], { name: "Other" })];
  await bo.say(one, "The plan");
  await page.getByTestId(`room-${one}`).click();
  await expect(row(page, "The plan")).toBeVisible();
  await boxOf(page).fill("for the chat");
  await choose(page, "The plan", "Reply in thread");
  await expect(page.getByTestId("input-message")).toHaveCount(2);
  // The thread's box must start empty although the chat's box beside it already holds a draft.
  await expect(boxOf(page)).toHaveValue("");
  await boxOf(page).fill("for the thread");
  await boxOf(page).press("End");

  const chatBox = page.getByTestId("input-message").first();
  // The count of boxes is awaited before a value is read, because chatBox means the first box of
  // whichever chat is shown. One box tells that the other chat is there, two that the first chat
  // is back with its thread open.
  async function leaveAndComeBack(): Promise<void> {
    await page.getByTestId(`room-${other}`).click();
    await expect(page.getByTestId("input-message")).toHaveCount(1);
    await expect(chatBox).toHaveValue("");
    await page.getByTestId(`room-${one}`).click();
    await expect(page.getByTestId("input-message")).toHaveCount(2);
  }
  // What is typed goes on where the user wrote last.
  await leaveAndComeBack();
  await expect(boxOf(page)).toBeFocused();
  // Goes to whatever has the focus, so the mark at the end of the thread's draft proves both the
  // focus and the caret's place.
  await page.keyboard.type("!");
  await expect(boxOf(page)).toHaveValue("for the thread!");
  // Makes the chat's box the one written in last, so the second return must focus it and not the
  // thread's.
  await chatBox.click();
  await leaveAndComeBack();
  await expect(chatBox).toBeFocused();
  await page.keyboard.type("!");
  await expect(chatBox).toHaveValue("for the chat!");

  // On a slow page, whoever clicks a chat and then its text box doesn't write to the people of the chat before.
  const devtools = await page.context().newCDPSession(page);
  // Runs once for the place of the chat's box and once for that of the thread's. The other chat
  // keeps its own draft between the rounds, so it holds one question mark after the first round
  // (count 0) and two after the second (count 1).
  for (const [count, formerBox] of [chatBox, boxOf(page)].entries()) {
    // The place has to be measured before the chat is left, since the thread's box is gone
    // afterwards.
    const { x, y, width, height } = (await formerBox.boundingBox())!;
    await devtools.send("Emulation.setCPUThrottlingRate", { rate: 20 });
    await page.getByTestId(`room-${other}`).click();
    // A click at bare coordinates waits for no element, unlike a locator's click. That keeps it
    // quick enough to hit the page while the chat is still changing.
    await page.mouse.click(x + width / 2, y + height / 2);
    await page.keyboard.type("?");
    // Full speed returns before the checks, so that they don't run into their time limits.
    await devtools.send("Emulation.setCPUThrottlingRate", { rate: 1 });
    await expect(page.getByTestId("input-message")).toHaveCount(1);
    await expect(chatBox).toHaveValue("?".repeat(count + 1));
    await page.getByTestId(`room-${one}`).click();
    await expect(chatBox).toHaveValue("for the chat!");
    await expect(boxOf(page)).toHaveValue("for the thread!");
  }

  // Pairs a button with the way the user turns to its twin in the thread. Opening the twin must
  // close the first one, also when it is opened with Enter, where no pointer is pressed outside
  // the open menu.
  for (const [button, turnTo] of [
    ["button-attach-file", (other: Locator) => other.click()],
    ["button-emoji", (other: Locator) => other.click()],
    ["button-attach-file", (other: Locator) => other.press("Enter")],
  ] as const) {
    await page.getByTestId(button).first().click();
    await turnTo(page.getByTestId(button).last());
    await expect(page.getByTestId(button).first()).toHaveAttribute("aria-expanded", "false");
    await expect(page.getByTestId(button).last()).toHaveAttribute("aria-expanded", "true");
  }
});

test("what one goes on typing arrives after a press on what stands around the box", async ({
  chat: { page, bo, roomId },
}) => {
  const box = page.getByTestId("input-message").first();
  // Twelve messages of eight lines make the timeline taller than the window, so there is something
  // to scroll away from.
  for (let count = 1; count <= 12; count += 1) await bo.say(roomId, `Line ${count}\n`.repeat(8));
  await expect(row(page, "Line 12")).toBeVisible();
  await box.pressSequentially("one");
  const latest = page.getByTestId("button-scroll-to-latest");
  // Has to run before each press on the button, because going to the latest message takes the
  // button's reason to be there away.
  async function leaveLatest(): Promise<void> {
    await wheel(page, -2000);
    await wheel(page, 200);
    await expect(latest).toBeVisible();
  }
  await leaveLatest();
  await latest.click();
  await page.keyboard.type(" two");
  await leaveLatest();
  // The press by key puts the focus on the button itself, so the text that follows must find its
  // way back to the box.
  await latest.press("Enter");
  await page.keyboard.type(", or");
  await leaveLatest();
  // Here the box has no focus before the click, yet what is typed next still belongs in it.
  await box.blur();
  await latest.click();
  await page.keyboard.type(" so,");
  await choose(page, "Line 12", "Reply in thread");
  await expect(boxOf(page)).toBeFocused();
  // The thread's box had the focus and disappears with the thread, so the chat's box has to take
  // over.
  await page.getByTestId("button-thread-close").click();
  await page.keyboard.type(" three");
  await page.getByTestId("button-toggle-threads").click();
  await page.keyboard.type(" four");
  await page.getByTestId(`room-${roomId}`).click();
  await page.keyboard.type(" five");
  // The pieces stand in the order in which they were typed. A piece that went elsewhere would be
  // missing, and a caret that had jumped would mix them.
  await expect(box).toHaveValue("one two, or so, three four five");
});

test("an unfinished edit, and which message a half-written answer is for, outlast a look at another chat", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const [one, other] = [await room([ann, bo], { name: "One" }), await room([ann, bo], { name: "Other" })];
  await page.getByTestId(`room-${one}`).click();
  // Both locators find the same box for now. They part when the thread opens.
  const [chatBox, threadBox] = [page.getByTestId("input-message").first(), boxOf(page)];
  await write(page, "Five are coming");
  await choose(page, "Five are coming", "Reply in thread");
  await expect(page.getByTestId("input-message")).toHaveCount(2);
  await write(page, "Which five?");
  // This draft is set aside by the edit that follows, so three things are at stake at once: the
  // draft, the edit above it and the answer in the thread.
  await chatBox.fill("half-written");
  await rows(page).first().locator(".bubble").click({ button: "right" });
  await page.getByRole("dialog", { name: "Message actions" }).getByText("Edit").click();
  await expect(chatBox).toHaveValue("Five are coming");
  await chatBox.fill("Six are coming");
  await choose(page, "Which five?", "Reply");
  await threadBox.fill("Those five");

  await page.getByTestId(`room-${other}`).click();
  await expect(page.getByTestId("input-message")).toHaveCount(1);
  await expect(chatBox).toHaveValue("");
  await page.getByTestId(`room-${one}`).click();
  await expect(page.getByTestId("input-message")).toHaveCount(2);
  await expect(chatBox).toHaveValue("Six are coming");
  // The text of the edit alone wouldn't do: without the banner's message the Enter below would
  // send a new text instead of a replacement.
  await expect(page.locator(".composer .banner").first()).toContainText("Five are coming");
  await chatBox.press("Enter");
  await expect(chatBox).toHaveValue("half-written");
  // Gives the id that the answer has to point to. The answer was begun before the visit to the
  // other chat and is sent after it.
  const answered = await bo.waitFor(one, "Which five?");
  await threadBox.press("Enter");
  expect((await bo.waitFor(one, "Those five")).content["m.relates_to"]).toMatchObject({
    "m.in_reply_to": { event_id: answered.id },
  });
  // In Matrix the body of an edit carries a star in front, for clients that don't know edits.
  const edit = await bo.waitFor(one, "* Six are coming");
  expect(edit.content["m.relates_to"]).toMatchObject({ rel_type: "m.replace" });
  await page.reload();
  await expect(chatBox).toHaveValue("half-written");
  // Both the edit and the answer are sent, so after the reload the draft returns but nothing is
  // left to be edited or answered.
  await expect(page.locator(".composer .banner")).toHaveCount(0);
});

test("in a group a reply mentions who is answered, and the list offers everybody", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo, cy] = await Promise.all([person("ann"), peer("bo"), peer("cy")]);
  const { page } = ann;
  const box = boxOf(page);
  const roomId = await room([ann, bo, cy], { name: "Crew" });
  await page.getByTestId(`room-${roomId}`).click();
  await bo.say(roomId, "Who is in?");
  await box.fill("me");
  await choose(page, "Who is in?", "Reply");
  // The mention goes before what was already written, and the text stays.
  await expect(box).toHaveValue(`@${bo.username} me`);
  await page.reload();
  await expect(box).toHaveValue(`@${bo.username} me`);
  await page.getByTestId("button-cancel-reply").click();
  // Takes away the mention that the reply brought and leaves the user's own word.
  await expect(box).toHaveValue("me");
  // In a thread it is clear who is spoken to, and nobody there is alerted for it.
  await choose(page, "Who is in?", "Reply in thread");
  await expect(page.getByTestId("thread-root-message")).toBeVisible();
  await choose(page, "Who is in?", "Reply");
  await expect(page.getByTestId("button-cancel-reply")).toBeVisible();
  await expect(box).toBeFocused();
  await expect(box).toHaveValue("");
  await page.getByTestId("button-thread-close").click();

  await box.fill("@");
  // The list is compared in order and in full: everybody first, then the two others, and no entry
  // for ann herself.
  await expect(page.getByRole("option")).toHaveText([/all/, /bo-/, /cy-/]);
  // With three options, the third ArrowDown has to leave cy chosen and not begin again at the top.
  // The last key opens the list once more for the click on the entry for everybody.
  for (const key of ["ArrowDown", "ArrowDown", "ArrowDown", "Enter", "@"]) await box.press(key);
  await page.getByTestId("mention-option-@all").click();
  await box.press("Enter");
  // A pick adds a space behind the name, hence the one at the end of the text.
  const { content } = await bo.waitFor(roomId, `@${cy.username} @all `);
  // Compared as a whole, so bo, who was passed over in the list, would show up here. The entry for
  // everybody sets the room flag and adds no user id.
  expect(content["m.mentions"]).toEqual({ user_ids: [cy.userId], room: true });

  // Those who are invited join the open list, and scrolling reaches the last of them.
  await box.fill("@guest");
  for (const letter of "abcdefghij") {
    // The accounts are invited and never join, and the list is already open while they arrive.
    await bo.client.invite(roomId, (await makeAccount(front.origin, `guest-${letter}`)).userId);
  }
  await page.getByTestId("mention-autocomplete").hover();
  // The list may still grow while the wheel turns, so turning and looking are repeated together.
  // The short limit inside keeps one failed look from using up the time of the whole.
  await expect(async () => {
    await page.mouse.wheel(0, 1000);
    await expect(page.getByRole("option", { name: "guest-j" })).toBeInViewport({ timeout: 1000 });
  }).toPass();
});

test("a text is plain until the user asks for Markdown", async ({ chat: { page, bo, roomId } }) => {
  const box = boxOf(page);
  // Markdown would read the stars as emphasis around the 3. As plain text the message must carry
  // no HTML at all.
  await write(page, "2*3*4");
  expect((await bo.waitFor(roomId, "2*3*4")).content).not.toHaveProperty("formatted_body");

  await page.getByTestId("button-attach-file").click();
  await expect(page.getByRole("menuitem")).toHaveText([/Photos/, /File/, /Format/]);
  // One step up goes round to the last of the three entries, Format, whose buttons are used next.
  await page.keyboard.press("ArrowUp");
  await page.keyboard.press("Enter");
  await page.getByRole("button", { name: "Bold" }).click();
  // Bold was pressed with nothing selected, so the word has to land between the two pairs of
  // stars.
  await page.keyboard.type("ship");
  await expect(box).toHaveValue("**ship**");
  await box.press("End");
  await box.press("Shift+Enter");
  await page.keyboard.type("one");
  // Selects the second line only, so the list mark goes in front of it and not in front of the
  // bold line.
  await box.press("Shift+Home");
  await page.getByRole("button", { name: "Bulleted list" }).click();
  await expect(page.getByTestId("markdown-preview").getByRole("listitem")).toHaveText("one");
  await expectAccessible(page);
  // It is still Markdown after a look at something else.
  await page.goBack();
  await page.getByTestId(`room-${roomId}`).click();
  await expect(box).toHaveValue("**ship**\n- one");
  await box.press("Enter");
  const { content } = await bo.waitFor(roomId, "**ship**\n- one");
  // The s flag lets the dot cross the line breaks between the two blocks.
  expect(content.formatted_body).toMatch(/<strong>ship<\/strong>.*<li>one<\/li>/s);

  // The name is begun right behind two stars and the list must still open. The first Enter picks
  // bo and the closing stars are typed behind the mention, so the link ends up inside the bold
  // part.
  await page.keyboard.type("- ask **@b");
  await box.press("Enter");
  await page.keyboard.type("today**");
  await box.press("Shift+Enter");
  // An address names nobody, so Enter sends.
  await page.keyboard.type("- joe@b");
  await box.press("Enter");
  const list = await bo.waitFor(roomId, `- ask **@${bo.username} today**\n- joe@b`);
  // Only the first item holds a link; the address in the second stays plain text.
  const items = `<li>ask <strong>${linkTo(bo.userId, bo.username)} today</strong></li>\n<li>joe@b</li>`;
  expect(list.content.formatted_body).toBe(`<ul>\n${items}\n</ul>`);
  await expect(row(page, "joe@b").getByRole("listitem")).toHaveText([`ask @${bo.username} today`, "joe@b"]);

  // An edit is written as its message was, whatever has been chosen since; and so is the next one.
  await page.reload();
  // The second round edits the result of the first: joe@b becomes joe@b! and then joe@b!!. The
  // edit of round two is told from that of round one by its ending, as a single mark doesn't end
  // with two.
  for (const end of ["!", "!!"]) {
    await choose(page, "joe@b", "Edit");
    await expect(box).toBeFocused();
    await page.keyboard.type("!");
    await box.press("Enter");
    const edit = await bo.waitFor(roomId, (event) => event.content["m.new_content"]?.body.endsWith(end));
    expect(edit.content["m.new_content"]).toMatchObject({
      formatted_body: `<ul>\n${items.replace("joe@b", `joe@b${end}`)}\n</ul>`,
      "m.mentions": { user_ids: [bo.userId] },
    });
  }
});

test("however little room the keyboard leaves, the end of a long text and its button are in sight", async ({
  chat: { page },
}) => {
  // A window this low stands for a phone whose keyboard is open.
  await page.setViewportSize({ width: 375, height: 360 });
  const box = boxOf(page);
  await box.fill("ship\n".repeat(20));
  await page.getByTestId("button-attach-file").click();
  await page.getByRole("menuitem", { name: "Format" }).click();
  await page.getByRole("button", { name: "Markdown", exact: true }).click();
  for (const seen of [page.getByTestId("markdown-preview"), box, page.getByTestId("button-send")]) {
    // Preview, box and button have to be in sight nearly whole and without scrolling in between.
    // The default would be content with a sliver of them.
    await expect(seen).toBeInViewport({ ratio: 0.99 });
  }
});

test("others see the typing end with the send, and see none for a draft that comes back", async ({ chat, front }) => {
  const { page, bo, roomId } = chat;
  // Room ids contain a colon, which is encoded in a request's path, so the id is encoded in the
  // same way before it is searched for.
  const notices = () =>
    front.requests.filter(({ path }) => path.includes(`${encodeURIComponent(roomId)}/typing/`)).length;
  // Asks bo's client, so what counts is what others see. It gives undefined while the room isn't
  // known there, which the polls take as not yet.
  const annTypes = () =>
    bo.client
      .getRoom(roomId)
      ?.getMembers()
      .some(({ typing }) => typing);
  await boxOf(page).pressSequentially("On my way");
  await expect.poll(annTypes).toBe(true);
  await boxOf(page).press("Enter");
  // The short limit asks for an end that comes promptly after the send.
  await expect.poll(annTypes, { timeout: 4000 }).toBe(false);

  await boxOf(page).fill("Later");
  // The count has to settle at four before the reload, or a late notice would be taken for one
  // that the restored draft caused.
  await expect.poll(notices).toBe(4);
  await page.reload();
  await expect(boxOf(page)).toHaveValue("Later");
  // The message shows that the page is loaded and in touch with the server again, so a notice for
  // the restored draft would have had its chance before the last count.
  await bo.say(roomId, "Still there?");
  await expect(row(page, "Still there?")).toBeVisible();
  expect(notices()).toBe(4);
});
