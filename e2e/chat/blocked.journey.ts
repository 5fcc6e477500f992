/*
 * Checks what blocking a person does to the chats, menus and threads of the one who blocks, and
 * what comes back after unblocking. The list of blocked people is written through the API while
 * the pages are open, so the app has to follow a change it did not make itself. Other members
 * write marker messages after those of the blocked person: once a marker shows, the page has got
 * past what was sent before it. The last test also cuts the app off from the server, to see what
 * it keeps by itself.
 */
import type { Page } from "@playwright/test";
import { type Account, callApi } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import { menuOf } from "../bubble/bubbles.ts";
import { postShare } from "../files/steps.ts";
import { accountData } from "../list/chatList.ts";
import { choose, isSend, row, rows, write } from "../sending/chatOfTwo.ts";
import { listed, replyMany, thread, threadList } from "../threads/threadPane.ts";

test("where nothing can be written to a blocked person, nothing that needs it is offered", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo, cy] = await Promise.all([person("ann"), peer("bo"), peer("cy")]);
  const { page } = ann;
  const talked = await room([ann, bo], { direct: true, encrypted: false });
  const empty = await room([ann, cy], { direct: true, encrypted: false });
  await room([ann, bo], { name: "Harbour", encrypted: false });
  await page.getByTestId(`room-${talked}`).click();
  await write(page, "Ahoy");
  await choose(page, "Ahoy", "Reply in thread");
  // One field belongs to the chat and one to the thread beside it. Both must give way to the bar
  // once the person is blocked.
  await expect(page.getByTestId("input-message")).toHaveCount(2);
  await write(page, "Anybody there?");
  const blockList = `/user/${encodeURIComponent(ann.userId)}/account_data/m.ignored_user_list`;
  const body = { ignored_users: { [bo.userId]: {}, [cy.userId]: {} } };
  // The chats with both people are open or known before this, so the app has to withdraw what it
  // already offers.
  await callApi(front.origin, blockList, { method: "PUT", token: ann.accessToken, body });
  await expect(page.getByTestId("blocked-chat-bar")).toHaveCount(2);

  for (const message of [rows(page).first(), row(thread(page), "Anybody there?")]) {
    await message.locator(".bubble").click({ button: "right" });
    const entries = menuOf(page).locator(".entries button");
    // The whole menu is compared, in order, so an entry that writes to the person, such as a
    // reply, would fail the test.
    await expect(entries).toHaveText(["Copy", "Pin", "Forward", "Save to goal", "Delete for everyone"]);
    await page.keyboard.press("Escape");
  }
  await choose(page, "Ahoy", "Forward");
  // The group remains a destination although a blocked person is in it. The two direct chats are
  // gone from the list.
  await expect(page.getByRole("dialog").locator(".destinations .cut")).toHaveText(["Harbour"]);
  await page.keyboard.press("Escape");

  await page.getByTestId(`room-${empty}`).click();
  await expect(page.getByTestId("messaging-empty-state")).toHaveText("Nothing here yet");
  await postShare(page, "the link");
  await expect(page.getByTestId(/^share-to-/).locator(".cut")).toHaveText(["Harbour"]);
});

/** In place of whoever was blocked before. */
const block = (origin: string, user: Account, ignored: object) =>
  accountData(origin, user, "m.ignored_user_list", { ignored_users: ignored });

/**
 * Both places that sum up a thread are checked for the plan, the message in the chat and the entry
 * in the list. The second thread was begun by the person who gets blocked, so its entry shows what
 * became of that first message.
 */
async function expectThreads(page: Page, plans: RegExp, offers: RegExp): Promise<void> {
  await expect(row(page, "The plan")).toContainText(plans);
  await expect(listed(page, "The plan")).toContainText(plans);
  await expect(listed(page, "No, thanks")).toContainText(offers);
}

test("threads leave out a blocked person on every device, and have their words once they are unblocked", async ({
  person,
  anotherDevice,
  peer,
  room,
  front,
}) => {
  const [ann, bo, mallory] = await Promise.all([person("ann"), peer("bo"), peer("mallory")]);
  const roomId = await room([ann, bo, mallory], { name: "Harbour", encrypted: false });
  const plan = await bo.say(roomId, "The plan");
  // So many that the server says nothing of the rest.
  await replyMany(mallory, roomId, plan, 6);
  await bo.sayInThread(roomId, plan, "Agreed");
  await mallory.sayInThread(roomId, plan, "Buy my boats");
  const offer = await mallory.say(roomId, "An offer");
  await bo.sayInThread(roomId, offer, "No, thanks");
  const openList = async (page: Page) => {
    await page.getByTestId(`room-${roomId}`).click();
    await page.getByTestId("button-toggle-threads").click();
  };

  await openList(ann.page);
  // The plan has six replies and one more from the person about to be blocked, and one from the
  // other member: eight in all, of which one is left after the block.
  await expectThreads(ann.page, /8 replies/, /An offer/);
  await block(front.origin, ann, { [mallory.userId]: {} });
  await expectThreads(ann.page, /1 reply/, /message unavailable/);
  const laptop = await anotherDevice(ann);
  await openList(laptop.page);
  for (const { page } of [ann, laptop]) {
    await expectThreads(page, /1 reply/, /message unavailable/);
    await expect(threadList(page)).not.toContainText(/mallory|boats|offer/);
    // The thread itself stays, because somebody else answered in it. The blocked person's opening
    // message is what drops out.
    await listed(page, "No, thanks").click();
    await expect(rows(thread(page))).toHaveText([/No, thanks/]);
    await page.getByTestId("button-thread-back").click();
    await listed(page, "The plan").click();
    await expect(rows(thread(page))).toHaveText([/The plan/, /Agreed/]);
  }

  await mallory.sayInThread(roomId, plan, "Last chance");
  await bo.sayInThread(roomId, plan, "Let's go");
  // The reply of the other member comes after the blocked one. Once it shows, a count of two
  // proves that the blocked reply was left out and not merely late.
  for (const { page } of [ann, laptop]) await expect(thread(page)).toContainText(/2 replies.*Let's go/);
  await block(front.origin, ann, {});
  for (const { page } of [ann, laptop]) {
    await expect(row(thread(page), "Last chance")).toBeVisible();
    // The eight replies from before and the two sent during the block, all counted again.
    await expect(thread(page)).toContainText("10 replies");
  }
});

test("what a blocked person wrote in a group is there on every device from its next start after they are unblocked", async ({
  person,
  anotherDevice,
  peer,
  room,
  front,
}) => {
  const [ann, bo, mallory] = await Promise.all([person("ann"), peer("bo"), peer("mallory")]);
  const roomId = await room([ann, bo, mallory], { name: "Harbour" });
  await bo.say(roomId, "Before");
  const pages = [ann.page, (await anotherDevice(ann)).page];
  const everywhere = async (text: string) => {
    for (const page of pages) await expect(row(page, text)).toBeVisible();
  };
  for (const page of pages) await page.getByTestId(`room-${roomId}`).click();
  await everywhere("Before");
  await block(front.origin, ann, { [mallory.userId]: {} });
  await bo.say(roomId, "Blocked");
  await everywhere("Blocked");
  await mallory.say(roomId, "Sorry");
  await bo.say(roomId, "After");
  await everywhere("After");

  // Drops each attempt to send, so the message stays behind on the device as unsent.
  const sendAgain = front.intercept((request) => (isSend(request) ? "drop" : undefined));
  await write(ann.page, "Unsent");
  await ann.page.getByTestId("input-message").fill("A draft");
  await block(front.origin, ann, {});
  await bo.say(roomId, "Unblocked");
  await everywhere("Unblocked");

  // With all calls to the homeserver dropped, the rows that show after the reload can come from
  // nowhere but the device's own store.
  const answerAgain = front.intercept(({ path }) => (path.startsWith("/_matrix") ? "drop" : undefined));
  for (const page of pages) {
    await page.reload();
    await expect(rows(page).first()).toBeVisible();
  }
  const chat = ann.page.url();
  await ann.page.goto("about:blank");
  // A second device for the other member, set up before sending works again, so that it is there
  // to receive the unsent message.
  const phone = await peer(bo);
  // The user's first page is blank at this point, so it meets a working server from the first
  // moment of its next start.
  answerAgain();
  sendAgain();
  await ann.page.goto(chat);
  await pages[1]?.reload();
  await everywhere("Sorry");
  await expect(ann.page.getByTestId("input-message")).toHaveText("A draft");
  // The message went out without being pressed again, after a block, two reloads and a time
  // without the server.
  await phone.waitFor(roomId, "Unsent");
});
