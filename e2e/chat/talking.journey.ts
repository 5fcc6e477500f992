/*
 * Covers the everyday life of a chat between two people: writing, typing signs, replies, edits,
 * deletions, reactions and receipts. Where both sides matter, two people have real pages and each
 * action on one is awaited on the other; elsewhere a peer without a page is enough. Whatever must
 * not happen is checked only after something that proves the way was open, such as an earlier
 * receipt or a later message.
 */
import { expectAccessible } from "../harness/accessible.ts";
import { expect } from "../harness/journey.ts";
import { choose, row, test, write } from "../sending/chatOfTwo.ts";
import { openChat, setFocus } from "../timeline/timeline.ts";

test("two people talk in an encrypted room, and see each other type, edit and delete", async ({ person, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  const roomId = await room([ann, bo], { name: "Harbour" });
  await Promise.all([openChat(ann.page, roomId), openChat(bo.page, roomId)]);
  await expect(ann.page.getByTestId("chat-title")).toHaveText("Harbour");
  await expect(ann.page.getByTestId("chat-member-count")).toHaveAccessibleName("2 members");

  await ann.page.getByTestId("input-message").pressSequentially("Ferry at ten");
  await expect(bo.page.getByTestId("typing-indicator")).toBeVisible();
  await ann.page.keyboard.press("Enter");
  // Holds on to the element itself and not to a search for it. The check further down finds it
  // still in the document, so the row wasn't replaced once the message was sent and others
  // followed.
  const bubble = await row(ann.page, "Ferry at ten").elementHandle();
  await expect(row(bo.page, "Ferry at ten")).toBeVisible();
  await expect(bo.page.getByTestId("typing-indicator")).toBeHidden({ timeout: 3000 });

  await choose(bo.page, "Ferry at ten", "Reply");
  // The reply that was begun has to outlive the reload.
  await bo.page.reload();
  await expect(bo.page.getByTestId("button-cancel-reply")).toBeVisible();
  await write(bo.page, "Too early", "Wrong chat");
  await expect(row(ann.page, "Too early").getByTestId("reply-preview")).toContainText("Ferry at ten");
  await expect(row(ann.page, "Wrong chat")).toBeVisible();
  expect(await bubble?.evaluate((element) => element.isConnected)).toBe(true);

  await choose(bo.page, "Wrong chat", "Delete for everyone");
  // The button that confirms has the same name as the menu's entry, hence the last one.
  await bo.page.getByRole("button", { name: "Delete for everyone" }).last().click();
  await choose(bo.page, "Too early", "Edit");
  await write(bo.page, "Noon is better");
  for (const { page } of [ann, bo]) {
    await expect(page.getByTestId("message-body")).toHaveText(["Ferry at ten", "Noon is better"]);
  }
  await ann.page.reload();
  await expect(ann.page.getByTestId("message-body")).toHaveText(["Ferry at ten", "Noon is better"]);
  await expectAccessible(ann.page);
});

test("quick taps on a reaction go out one after another, and one that fails is undone for good", async ({
  chat: { page, bo, roomId },
  fault,
}) => {
  const onServer = async () => (await bo.events(roomId)).filter(({ type }) => type === "m.reaction").length;
  // The peer's reaction comes first, so that there is a button to tap and a count of one to add
  // to.
  await bo.react(roomId, (await bo.waitFor(roomId, "Ahoy")).id, "👍");
  const thumb = row(page, "Ahoy").getByRole("button", { name: "👍" });

  const sent: string[] = [];
  const undoDelay = fault(({ method, path }) => {
    // Picks send or redact out of the path. Other requests give undefined, and are neither noted
    // nor delayed.
    const kind = method === "PUT" ? /\/(send|redact)\//.exec(path)?.[1] : undefined;
    if (kind) sent.push(kind);
    // The delay keeps the first request under way while the other taps come in.
    return kind ? { delayMs: 300 } : undefined;
  });
  // Three taps mean on, off and on again. In the end the user's reaction stands beside the peer's,
  // which makes two.
  await thumb.click({ clickCount: 3 });
  await expect.poll(() => sent).toEqual(["send", "redact", "send"]);
  await expect.poll(onServer).toBe(2);
  await expect(thumb).toHaveText("👍2");
  undoDelay();

  const undoDrop = fault(({ path }) => (path.includes("/redact/") ? "drop" : undefined));
  await thumb.click();
  await expect(page.getByRole("alert")).toContainText("Couldn’t update your reaction");
  // The tap would have lowered the count to 1; the failure brings back 2.
  await expect(thumb).toHaveText("👍2");
  undoDrop();
  // This message goes out after the connection is mended. When it has arrived and the server still
  // has two reactions, the failed removal hasn't been tried again ahead of it.
  await write(page, "Still here");
  await bo.waitFor(roomId, "Still here");
  expect(await onServer()).toBe(2);
});

test("on the smallest phones the way to a chat's goals isn't covered", async ({ person, peer, room }) => {
  const viewport = { width: 320, height: 568 };
  const [ann, bo] = [await person("ann", { phone: true, viewport }), await peer("bo")];
  const { page } = ann;
  await page.getByTestId(`room-${await room([ann, bo], { direct: true })}`).click();
  await expect(page.getByTestId("button-video-call")).toBeVisible();
  // Playwright clicks only where the element itself would receive the click, so a button lying
  // over the tab would fail the journey here. The wait above makes sure that the call button has
  // been drawn.
  await page.getByTestId("tab-goals").click();
  await expect(page.getByTestId("goals-panel")).toBeVisible();
});

test("a message turns to read only when it is really being read", async ({ person, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  const roomId = await room([ann, bo], { name: "Harbour" });
  await Promise.all([openChat(ann.page, roomId), openChat(bo.page, roomId)]);
  const mark = (text: string) => row(ann.page, text).locator(".meta").getByRole("img");
  await write(ann.page, "Are you there?");
  // Shows that receipts do come while the other page has the focus, without which the missing one
  // below would prove nothing.
  await expect(mark("Are you there?")).toHaveAccessibleName("Read");

  await setFocus(bo.page, false);
  await write(ann.page, "Hello?");
  // The message is drawn on the other page, so being shown isn't enough to count as read.
  await expect(row(bo.page, "Hello?")).toBeVisible();
  // Three times as long as a receipt waits: that none comes can't be awaited.
  await bo.page.waitForTimeout(1500);
  await expect(mark("Hello?")).toHaveAccessibleName("Sent");

  // The focus alone has to bring the receipt, as no new message arrives to set it off.
  await setFocus(bo.page, true);
  await expect(mark("Hello?")).toHaveAccessibleName("Read");
});
