/*
 * Follows the pane beside a chat, with its threads, through changes of room, width and device. A
 * peer writes what the pane has to show, then the page is clicked, resized or reloaded, and the
 * checks look at which of chat and pane is visible, how wide the pane is and what became of unsent
 * text. On wide windows the pane stands beside the chat; on narrow ones and on phones it covers
 * the chat, and the journeys check how it gives way again. The last one lets the pane's script
 * fail to load.
 */
import { viewButton } from "../files/steps.ts";
import { openGoal, startGoal } from "../goals/steps.ts";
import { expect } from "../harness/journey.ts";
import { post } from "../media/madeFiles.ts";
import { choose, row, test, write } from "../sending/chatOfTwo.ts";
import { listed, openFromList, thread, threadList } from "./threadPane.ts";

test("each chat remembers its pane, and the device its width", async ({ person, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const [roomId, otherId] = [await room([ann, bo], { name: "Harbour" }), await room([ann, bo], { name: "Cellar" })];
  await bo.sayInThread(roomId, await bo.say(roomId, "Ahoy"), "Anybody there?");
  await page.getByTestId(`room-${roomId}`).click();
  await openFromList(page, "Ahoy");
  // A pane that isn't drawn has no box and counts as 0 wide, so a poll goes on asking instead of
  // failing on null.
  const width = async () => Math.round((await thread(page).boundingBox())?.width ?? 0);
  await expect.poll(width).toBeGreaterThan(435);
  expect(await width()).toBeLessThan(445);

  await page.getByTestId(`room-${otherId}`).click();
  await expect(page.getByTestId("chat-title")).toHaveText("Cellar");
  // The pane belongs to the room it was opened in: the other room shows none, and coming back
  // opens the same thread with no click in the list.
  await expect(thread(page)).toBeHidden();
  await page.getByTestId(`room-${roomId}`).click();
  await expect(row(thread(page), "Anybody there?")).toBeVisible();

  const handle = page.getByTestId("thread-panel-resize-handle");
  await handle.press("ArrowLeft");
  await handle.press("ArrowLeft");
  await expect.poll(width).toBeGreaterThan(500);
  const dragged = await width();
  // On a slow page the first press is saved before the second.
  const savedShare = () =>
    page.evaluate(() => JSON.parse(localStorage.getItem("tamsel:panel-layout:thread-panel") ?? "{}").threads);
  await expect.poll(savedShare).toBeGreaterThan(55);
  await page.reload();
  await openFromList(page, "Ahoy");
  await expect.poll(width).toBe(dragged);

  // What is written in the pane outlives a window that is made narrow, and wide again.
  await write(page, "Hear");
  // Once the peer has the message it has surely been sent, and the edit that follows is of an
  // event the server knows.
  await bo.waitFor(roomId, "Hear");
  await choose(page, "Hear", "Edit");
  // With a thread open there are two inputs, the chat's and the thread's, and the thread's comes
  // last in the page.
  const box = page.getByTestId("input-message").last();
  await box.fill("Here I am");
  await page.setViewportSize({ width: 860, height: 800 });
  const cover = page.getByTestId("side-panel-cover");
  await expect(cover).toContainText("Anybody there?");
  await expect(handle).toBeHidden();
  // At 860 px the pane is as wide as the whole chats page, not just the part beside the list of
  // rooms.
  expect((await cover.boundingBox())?.width).toBe((await page.locator("main.chats-page").boundingBox())?.width);
  await page.setViewportSize({ width: 1280, height: 800 });
  // The narrow window must not overwrite the chosen width: back at 1280 px the pane has the width
  // it had before, and the edit in progress is still in its box.
  await expect.poll(width).toBe(dragged);
  await expect(box).toHaveValue("Here I am");
  await page.setViewportSize({ width: 860, height: 800 });
  await expect(cover).toBeVisible();
  await page.getByTestId("button-thread-close").click();
  await expect(row(page, "Ahoy")).toBeVisible();
});

test("however narrow a chat is, nothing in its head lies over anything else", async ({ person, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const rooms = [await room([ann, bo], { direct: true }), await room([ann, bo], { name: "Harbour works" })];
  const head = page.getByTestId("conversation").getByTestId("panel-header");
  const overlaps = () =>
    head.locator("h2, button").evaluateAll((parts) => {
      // The boxes around a phone's icons may just touch.
      const edge = 2;
      // The sides of a DOMRect are getters on its prototype, which spreading would leave out;
      // toJSON gives a plain object that has them.
      const boxes = parts.map((part) => ({ name: part.dataset.testid, ...part.getBoundingClientRect().toJSON() }));
      // What is hidden has a box without width and can't lie over anything.
      const seen = boxes.filter(({ width }) => width > 0);
      // Compares each pair once. Two boxes overlap when they share more than 2 px both across and
      // down: if one ends at 40 and the next begins at 39, 40 - 39 = 1 passes, but a beginning at
      // 37 gives 3 and is reported if their heights meet too.
      return seen.flatMap((one, index) =>
        seen
          .slice(index + 1)
          .filter((other) => one.right - other.left > edge && other.right - one.left > edge)
          .filter((other) => one.bottom - other.top > edge && other.bottom - one.top > edge)
          .map((other) => `${one.name} and ${other.name}`),
      );
    });
  for (const roomId of rooms) {
    // The round before has left the window at 320 px, where the list of rooms may not be in reach.
    await page.setViewportSize({ width: 1280, height: 800 });
    await page.getByTestId(`room-${roomId}`).click();
    await page.getByTestId("button-toggle-threads").click();
    // The pane as wide as it gets.
    await page.getByTestId("thread-panel-resize-handle").press("Home");
    // Goes through 25 widths, and 960 has to be one of them, or the pane would not be closed: 1280
    // - 8 × 40 = 960. Another step or start must still hit it.
    for (let width = 1280; width >= 320; width -= 40) {
      await page.setViewportSize({ width, height: 800 });
      // From here on the pane would cover the chat.
      if (width === 960) await page.getByTestId("side-panel-cover").getByRole("button", { name: "Close" }).click();
      // This waits until the head is drawn with both tabs. The overlaps below are measured once,
      // without retrying.
      await expect(head.getByRole("tab")).toHaveCount(2);
      expect(await overlaps(), `at ${width} px`).toEqual([]);
    }
  }
});

// Going back is tried in two ways: with the phone's own button, which leads from the thread to the
// list and from there to the chat, and with the button in the page. The half-written message has
// to survive the first.
test("on a phone the pane covers the chat, and going back retraces the way", async ({ person, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann", { bridge: "android" }), peer("bo")]);
  const { page, bridge } = ann;
  // Stands in for the phone's back button by sending the page the event that the native side would
  // send.
  const back = () => bridge.emit("App.backButton", { canGoBack: true });
  const roomId = await room([ann, bo], { name: "Harbour" });
  await bo.sayInThread(roomId, await bo.say(roomId, "Ahoy"), "Anybody there?");
  await page.getByTestId(`room-${roomId}`).tap();
  await page.getByTestId("input-message").fill("Half a thought");

  await openFromList(page, "Ahoy");
  await expect(row(thread(page), "Anybody there?")).toBeVisible();
  await expect(page.getByTestId("conversation")).toBeHidden();
  await back();
  await expect(listed(page, "Ahoy")).toBeVisible();
  await back();
  await expect(threadList(page)).toBeHidden();
  await expect(page.getByTestId("conversation")).toContainText("Half a thought");

  await page.getByTestId("thread-badge").tap();
  await page.getByRole("button", { name: "Back to conversation" }).tap();
  await expect(page.getByTestId("conversation")).toBeVisible();
  // That would bring the keyboard up.
  await expect(page.getByTestId("input-message")).not.toBeFocused();

  await page.goto("/chats?force-empty=1");
  await expect(page.getByText("Find a contact to start your first conversation")).toBeVisible();
});

test("what covers the chat gives way to a message of the chat, and to the chat itself", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann", { phone: true }), peer("bo")]);
  const { page } = ann;
  const roomId = await room([ann, bo], { name: "Harbour" });
  const rootId = await bo.say(roomId, "Ahoy");
  const berth = await bo.say(roomId, "Berth 5");
  const gone = await bo.say(roomId, "Berth 6");
  // The deleted message is named first and the existing one second, so the first chip below leads
  // nowhere and the last one to "Berth 5".
  await bo.sayInThread(roomId, rootId, `Not ${gone} but ${berth}`);
  await bo.delete(roomId, gone);
  await page.getByTestId(`room-${roomId}`).tap();

  await page.getByTestId("thread-badge").tap();
  await expect(page.getByTestId("conversation")).toBeHidden();
  // The message is in the chat underneath, so the tap has to take the thread away as well as
  // scroll.
  await thread(page).getByTestId("message-id-chip").last().tap();
  await expect(row(page.getByTestId("conversation"), "Berth 5")).toBeInViewport();

  await page.getByTestId("thread-badge").tap();
  await thread(page).getByTestId("message-id-chip").first().tap();
  await expect(page.getByRole("alert")).toContainText("This message could not be loaded");

  const link = `${front.origin}/chats/${encodeURIComponent(roomId)}`;
  // The link leads to the room that is already open. No change of room will therefore take the
  // cover away, and following the link has to do it, here from a thread and below from a file and
  // a goal.
  await bo.sayInThread(roomId, rootId, `All in ${link}`);
  await page.getByTestId("thread-badge").tap();
  await thread(page).locator(".message-body").getByRole("link").last().tap();
  await expect(row(page.getByTestId("conversation"), "Berth 5")).toBeVisible();

  const report = { name: "report.md", mimeType: "text/markdown", buffer: Buffer.from(`[All](${link})`) };
  await post(bo, roomId, "m.file", report);
  await viewButton(page, "report.md").tap();
  await page.getByTestId("file-viewer-markdown").getByRole("link").tap();
  await expect(row(page.getByTestId("conversation"), "Berth 5")).toBeVisible();

  await startGoal(bo, roomId, { title: "All aboard", description: `[All](${link})` });
  const goal = await openGoal(page, "All aboard");
  await goal.getByRole("link", { name: "All" }).tap();
  await expect(goal).toBeHidden();
  // As the goal closes, the focus must not fall to the input, which on a phone would open the
  // keyboard.
  await expect(page.getByTestId("input-message")).not.toBeFocused();
});

test("a pane whose script doesn't come leaves the page standing, and comes with Retry", async ({ chat, fault }) => {
  const { page } = chat;
  // A mark on the window lasts until the page is loaded anew. If it is still there at the end,
  // Retry has fetched the script into the same page.
  await page.evaluate(() => Object.assign(window, { samePage: true }));
  // While the site answers, a lost script loads the page anew.
  const mend = fault(({ path }) => (path === "/" || path.includes("ThreadSidebar") ? "drop" : undefined));
  await page.getByTestId("button-toggle-threads").click();
  await expect(page.getByText("Failed to load thread")).toBeVisible();
  // One call lifts the fault from both paths, the site's root and the pane's script.
  mend();
  await page.getByRole("button", { name: "Retry" }).click();
  await expect(page.getByText("No threads yet")).toBeVisible();
  expect(await page.evaluate(() => "samePage" in window)).toBe(true);
});
