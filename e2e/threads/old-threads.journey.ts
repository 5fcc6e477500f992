/*
 * Checks threads whose root and replies lie too far back to be loaded with the room. The messages
 * are written through other clients and buried before the page opens, so counts, reactions and
 * last replies can't come from the loaded timeline alone. Later edits, deletions and replies then
 * have to reach the badge, the thread and the list of threads. A last test looks at the unread
 * badge instead.
 */
import type { Page } from "@playwright/test";
import { expect } from "../harness/journey.ts";
import { badgeOf } from "../list/chatList.ts";
import { choose, row, test, write } from "../sending/chatOfTwo.ts";
import { rowOf } from "../timeline/timeline.ts";
import { bury, listed, replyMany, thread, threadList } from "./threadPane.ts";

const conversation = (page: Page) => page.getByTestId("conversation");

test("an old thread is whole wherever one comes upon it, and stays so", async ({
  account,
  person,
  peer,
  room,
  front,
}) => {
  // The second client belongs to the page's own account, so its reactions count as the user's own.
  const [bo, mine] = await Promise.all([peer("bo"), peer(account)]);
  const roomId = await room([bo, account], { encrypted: false });
  const other = await room([bo, account], { name: "Elsewhere", encrypted: false });
  const rootId = await bo.say(roomId, "Tides of last year");
  await replyMany(bo, roomId, rootId, 4);
  const third = (await bo.waitFor(roomId, "Reply 3.")).id;
  // Names the third reply twice by the first 12 characters of its id, so one message has to show
  // two chips with that reply's text. It is also the fifth reply.
  await bo.sayInThread(roomId, rootId, `Like ${third.slice(0, 12)}, just like ${third.slice(0, 12)}`);
  // The edit's id is kept, because deleting the edit later must bring the old text back.
  const edit = await bo.edit(roomId, third, "Changed");
  await bo.react(roomId, third, "👍");
  for (const id of [third, rootId]) await mine.react(roomId, id, "🎉");
  await bury(bo, roomId);

  const reactionRequests = () => front.requests.filter(({ path }) => path.includes("m.reaction")).length;
  // Taken before the page opens; the difference below is what showing the thread has cost.
  const before = reactionRequests();
  const { page } = await person(account);
  // Opens the room at the old root and not at its end. Ids hold characters such as $ and :, so
  // they are encoded.
  await page.goto(`/chats/${encodeURIComponent(roomId)}?event=${encodeURIComponent(rootId)}`);
  // The root stands in the conversation and, once the thread is open, in there as well; first()
  // keeps to one of them.
  const root = rowOf(page, rootId).first();
  await expect(root.getByTestId("thread-badge")).toHaveText(/5 replies/);
  await expect(root).toContainText("🎉");
  // Not once for each message around it.
  expect(reactionRequests() - before).toBeLessThan(5);

  await root.getByTestId("thread-badge").click();
  const reply = thread(page).locator(`[data-event-id="${third}"]`);
  await expect(reply).toContainText(/👍\s*1\s*🎉\s*1/);
  await expect(row(thread(page), "just like").getByTestId("message-id-chip")).toHaveText([/Changed/, /Changed/]);
  await bo.delete(roomId, edit);
  // Both chips fall back to the text from before the edit, without a reload.
  await expect(row(thread(page), "just like").getByTestId("message-id-chip")).toHaveText([/Reply 3/, /Reply 3/]);
  await reply.getByRole("button", { name: "🎉" }).click();
  await expect(reply).not.toContainText("🎉");
  // Three reactions were sent and the user's own on the reply is taken back. That leaves the 👍
  // there and the 🎉 on the root.
  await expect.poll(async () => (await bo.events(roomId)).filter(({ type }) => type === "m.reaction").length).toBe(2);

  // Begun before the wheel turns, so the request it sets off can't be missed.
  const older = page.waitForResponse(/\/messages\?/);
  await conversation(page)
    .getByTestId("timeline-scroll")
    .hover({ position: { x: 8, y: 200 } });
  // The wheel acts on what lies under the mouse, hence the hover over the timeline first.
  await page.mouse.wheel(0, -3000);
  await older;
  await bo.sayInThread(roomId, rootId, "One more");
  // Loading older messages must not spoil the count: five replies and the new one make 6.
  await expect(root.getByTestId("thread-badge")).toHaveText(/6 replies/);
  await expect(reply).toContainText("👍");

  await page.getByTestId(`room-${other}`).click();
  await bo.sayInThread(roomId, rootId, "While nobody looks");
  // The reply has to have arrived while the other room is open, or going back would test nothing.
  await expect(page.getByTestId(`room-${roomId}`)).toContainText("While nobody looks");
  await page.getByTestId(`room-${roomId}`).click();
  // Five at first, one after scrolling and one during the absence make 7.
  await expect(thread(page)).toContainText("7 replies");
});

test("the list of threads follows replies that aren't loaded", async ({ account, person, peer, room }) => {
  const bo = await peer("bo");
  const roomId = await room([bo, account], { name: "Harbour", encrypted: false });
  const rootIds: string[] = [];
  for (const title of ["Tides", "Ropes", "Sails"]) {
    const rootId = await bo.say(roomId, title);
    rootIds.push(rootId);
    await replyMany(bo, roomId, rootId, 3);
  }
  // Nine replies in the order they were sent: places 0 to 2 belong to Tides, 3 to 5 to Ropes and 6
  // to 8 to Sails.
  const replies = (await bo.events(roomId)).filter(({ content }) => content.body?.startsWith("Reply"));
  const idOf = (place: number) => replies[place]?.id ?? "";
  // Comes before the page opens, so the replies aren't among the messages it loads.
  await bury(bo, roomId);
  const { page } = await person(account);
  await page.getByTestId(`room-${roomId}`).click();
  await page.getByTestId("button-toggle-threads").click();
  await expect(listed(page, "Tides")).toContainText(/3 replies.*Reply 3/);

  // Place 2 is the last reply of Tides, so the count falls to 2 and the entry has to find Reply 2
  // as its new last one.
  await bo.delete(roomId, idOf(2));
  await expect(listed(page, "Tides")).toContainText(/2 replies.*Reply 2/);
  // Place 3 is the first reply of Ropes: the count falls, but the last reply stays.
  await bo.delete(roomId, idOf(3));
  await expect(listed(page, "Ropes")).toContainText(/2 replies.*Reply 3/);
  // Place 8 is the last reply of Sails. An edit changes its text and must not count as a fourth
  // reply.
  await bo.edit(roomId, idOf(8), "Changed long after");
  await expect(listed(page, "Sails")).toContainText(/3 replies.*Changed long after/);

  // From then on, the server leaves it out of its list.
  const tides = rootIds[0] ?? "";
  // Two were left, so this makes 3. Its text is also how the entry is found once its title is
  // gone.
  await bo.sayInThread(roomId, tides, "Still there");
  await bo.delete(roomId, tides);
  const withoutRoot = threadList(page).getByRole("button").filter({ hasText: "Still there" });
  await expect(withoutRoot).toContainText(/Thread.*3 replies/);
  // Even without a root the entry follows its replies: the first one goes and 2 remain.
  await bo.delete(roomId, idOf(0));
  await expect(withoutRoot).toContainText(/Thread.*2 replies/);
});

test("replies that were read in their thread don't count afterwards", async ({ account, person, peer, room }) => {
  const bo = await peer("bo");
  const [roomId, other] = await Promise.all([
    room([bo, account], { name: "Harbour", encrypted: false }),
    room([bo, account], { name: "Elsewhere", encrypted: false }),
  ]);
  const { page } = await person(account);
  await page.getByTestId(`room-${roomId}`).click();
  await write(page, "My plan");
  const { id } = await bo.waitFor(roomId, "My plan");
  // The thread is open before the replies come, so they are read as they arrive.
  await choose(page, "My plan", "Reply in thread");
  await replyMany(bo, roomId, id, 3);
  await expect(row(thread(page), "Reply 3.")).toBeVisible();
  const last = await bo.waitFor(roomId, "Reply 3.");
  // Waits until the read receipt has reached the other client. Leaving the room earlier could cut
  // it off.
  await expect.poll(() => bo.client.getRoom(roomId)?.getEventReadUpTo(account.userId)).toBe(last.id);

  await page.getByTestId(`room-${other}`).click();
  await bo.say(other, "Hello");
  // Shows that the other room is open and up to date before the first one's badge is judged.
  await expect(row(page, "Hello")).toBeVisible();
  await expect(badgeOf(page, roomId)).toBeHidden();
});
