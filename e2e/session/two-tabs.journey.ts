/*
 * Checks how tabs of one browser share a single running client: the tab in use has it, and the
 * others keep their look, their drafts and their place until their user is back. The tests open
 * further pages in one context, move the user between them with comeBackTo and setHidden, and make
 * rooms or messages on the server as news. Which tab runs shows in the sync requests, the chat
 * list and the network-status line. One test also slows the browser's locks to widen the gaps
 * between a change of tabs and the moment the others hear of it.
 */
import type { Locator, Page } from "@playwright/test";
import { makeRoom } from "../harness/accounts.ts";
import { comeBackTo, setHidden } from "../harness/comeBackTo.ts";
import { expect, expectChats, signIn, signOut, test } from "../harness/journey.ts";
import { keptBackupCode } from "../harness/keptBackupCode.ts";
import { openHistoryWith } from "../security/steps.ts";
import { attach, choose, row, textFile } from "../sending/chatOfTwo.ts";
import { fill, firstRowInView, openChat, rowOf, scroller, watchForJumps, wheel } from "../timeline/timeline.ts";

const chatList = (tab: Page) => tab.getByTestId("chat-list");
const countNews = (tab: Page) => chatList(tab).getByText("News").count();

const line = (tab: Page) => tab.getByTestId("network-status");

/**
 * innerText leaves out what isn't rendered, so this is close to what a user sees, and two readings
 * can be compared as a whole.
 */
const textOf = (tab: Page) => tab.locator("#root").innerText();

/**
 * Reads the text once a second until two readings in a row are equal and no arrival is being
 * announced. With "a", "ab", "ab" it returns at the third. Only the test's own time limit ends the
 * loop on a page that keeps changing.
 */
async function settledText(tab: Page): Promise<string> {
  // What has just come stays for some seconds, for screen readers alone.
  const spoken = () => tab.getByTestId("arrivals").allInnerTexts();
  for (let before = ""; ; await tab.waitForTimeout(1000)) {
    const now = await textOf(tab);
    if (now === before && !(await spoken()).join("")) return now;
    before = now;
  }
}

test("of two tabs only the one in use runs, and both end together", async ({ person, front, account }) => {
  const notes = await makeRoom(front.origin, account, { name: "Notes" });
  const { page: first } = await person(account);

  // The text and the file are prepared before a second tab exists, so the first one loses its
  // client with both still unsent.
  await first.getByTestId(`room-${notes}`).click();
  const box = first.getByTestId("input-message");
  await box.fill("Don't forget");
  await attach(first, textFile("list.txt"));

  const failures: Error[] = [];
  first.on("pageerror", (error) => failures.push(error));
  const second = await first.context().newPage();
  await second.goto("/chats");
  await expectChats(second);
  // News would make a client of the first tab ask for more.
  const syncsOfFirst: string[] = [];
  // Registered only after the second tab has its chats, so what the first asked while it was still
  // running doesn't count.
  first.on("request", (request) => request.url().includes("/v3/sync") && syncsOfFirst.push(request.url()));
  await makeRoom(front.origin, account, { name: "News" });
  await expect(chatList(second)).toContainText("News");
  // The second tab already shows the news, so a client in the first would have been answered too
  // and would have asked again.
  expect(syncsOfFirst).toEqual([]);
  expect(first.workers()).toEqual([]);
  expect(failures).toEqual([]);

  // The user comes back to the first tab, which takes over. What they have there isn't lost, nor what they send before it
  // has.
  await comeBackTo(first);
  // Pressed without waiting for the takeover, to catch a message that is sent before this tab has
  // a client.
  await box.press("Enter");
  await expect(chatList(first)).toContainText("News");
  await expect(row(first, "Don't forget").getByRole("img", { name: "Sent" })).toBeVisible();
  await expect(row(first, "list.txt").getByRole("img", { name: "Sent" })).toBeVisible();
  // Files wait in every tab, until they are sent in one.
  await attach(first, textFile("more.txt"));
  await comeBackTo(second);
  await second.getByTestId(`room-${notes}`).click();
  const otherBox = second.getByTestId("input-message");
  // The file was added in the first tab only; that it waits here shows that the tabs share it.
  await expect(second.getByTestId("waiting-attachment")).toHaveCount(1);
  await otherBox.press("Enter");
  await expect(row(second, "more.txt")).toBeVisible();
  await comeBackTo(first);
  await expect(first.getByTestId("waiting-attachment")).toHaveCount(0);
  // Exactly one row: the file must not go out a second time from the tab where it was added.
  await expect(row(first, "more.txt")).toHaveCount(1);

  // An edit in progress moves along in both directions: "milk" is typed here, becomes "tea" in the
  // other tab, and has to come back as "tea".
  await choose(first, "Don't forget", "Edit");
  await box.fill("Don't forget the milk");
  await comeBackTo(second);
  await expect(otherBox).toHaveValue("Don't forget the milk");
  await otherBox.fill("Don't forget the tea");
  await comeBackTo(first);
  await expect(box).toHaveValue("Don't forget the tea");
  await comeBackTo(second);
  await otherBox.press("Enter");
  await expect(row(second, "Don't forget the tea")).toBeVisible();
  await comeBackTo(first);
  await expect(row(first, "Don't forget the tea")).toBeVisible();
  // The edit was sent in the other tab, so this one must leave it too instead of offering the old
  // draft again.
  await expect(box).toHaveValue("");

  await signOut(first);
  await first.waitForURL("**/login");
  await second.waitForURL("**/login");
});

test("a tab that gave the client away looks as before, and takes every word when its user is back", async ({
  person,
  peer,
  room,
}) => {
  // Made one after the other.
  const [ann, bo] = [await person("ann"), await peer("bo")];
  const roomId = await room([ann, bo], { name: "Harbour" });
  const rootId = await bo.say(roomId, "Ahoy");
  await bo.sayInThread(roomId, rootId, "Is anybody there?");
  const { page } = ann;
  await page.getByTestId(`room-${roomId}`).click();
  const other = await page.context().newPage();
  // Hands the client to the other tab and checks that this one's text is the same as before. The
  // text has to settle first, or a late change that has nothing to do with the handover would fail
  // the comparison.
  const goToOther = async () => {
    const before = await settledText(page);
    await setHidden(page);
    await comeBackTo(other);
    await other.goto("/chats");
    await expectChats(other);
    expect(await textOf(page)).toBe(before);
  };

  await page.getByTestId("thread-badge").click();
  // With a thread open the page has two fields of the same test ID: the chat's comes first, the
  // thread's last.
  const [box, threadBox] = [page.getByTestId("input-message").first(), page.getByTestId("input-message").last()];
  await expect(threadBox).toBeFocused();
  await goToOther();
  await comeBackTo(page);
  // 18 characters at 50 ms each take about 0.9 seconds, so the typing can overlap with the
  // takeover. A field that is replaced meanwhile would lose some of them.
  await threadBox.pressSequentially("one two three four", { delay: 50 });
  await expect(threadBox).toHaveValue("one two three four");
  await threadBox.press("Enter");
  await expect(row(page, "one two three four").getByRole("img", { name: "Sent" })).toBeVisible();

  // An input method holds its letters back until the user has chosen.
  await box.focus();
  await goToOther();
  await comeBackTo(page);
  const keyboard = await page.context().newCDPSession(page);
  // Starts a composition without ending it: the letters are in the field but not yet a decided
  // text.
  await keyboard.send("Input.imeSetComposition", { text: "nihao", selectionStart: 5, selectionEnd: 5 });
  await expect(page.getByTestId("chat-list")).toHaveAttribute("aria-busy", "false");
  // Leaves the composition open for a while after the list is ready, so that a late redraw would
  // still hit it.
  await page.waitForTimeout(1000);
  // Ends the composition. The field must hold just the chosen text, with no "nihao" left beside
  // it.
  await keyboard.send("Input.insertText", { text: "你好" });
  await expect(box).toHaveValue("你好");

  await page.getByTestId("tab-goals").click();
  await page.getByTestId("button-new-goal").click();
  await page.getByTestId("input-goal-title").fill("Sail");
  await goToOther();
  await comeBackTo(page);
  // Adds to "Sail", which was typed before the handover; the goal's name at the end needs both
  // parts.
  await page.getByTestId("input-goal-title").pressSequentially(" to Hull", { delay: 50 });
  await page.getByTestId("button-start-goal").click();
  await expect(page.getByTestId("goal-row")).toContainText("Sail to Hull");
});

test("a window that stays in sight while another one is in use says so, and goes on at a press", async ({
  person,
  front,
  account,
}) => {
  const { page: first } = await person(account);
  const second = await first.context().newPage();
  // The set stays in the page and gathers each text that the line ever had, so one that showed
  // only briefly is found too. "" stands for no line at all.
  const linesOfFirst = await first.evaluateHandle(() => {
    const lines = new Set<string>();
    const look = () => lines.add(document.querySelector('[data-testid="network-status"]')?.textContent ?? "");
    new MutationObserver(look).observe(document.body, { childList: true, subtree: true });
    return lines;
  });
  // Hidden before the second tab opens: this test first covers a tab out of sight, which has
  // nobody to tell that it is paused.
  await setHidden(first);
  await second.goto("/chats");
  await expectChats(second);
  await second.waitForTimeout(6000);
  await comeBackTo(first);
  await makeRoom(front.origin, account, { name: "News" });
  await expect(chatList(first)).toContainText("News");
  // Only "" was seen, so the line stayed away both during the pause and during the return.
  expect(await linesOfFirst.evaluate((lines) => [...lines])).toEqual([""]);

  await comeBackTo(second);
  // The notice and its button are read as one text, hence no space between "window" and
  // "Continue".
  await expect(line(first)).toHaveText("Paused in this windowContinue");
  await makeRoom(front.origin, account, { name: "More" });
  await expect(chatList(second)).toContainText("More");
  await expect(line(second)).toBeHidden();
  // A window gets the focus first, and then the press that gave it.
  const isPressed = await line(first).evaluate(async (button) => {
    const { x, y, width, height } = button.getBoundingClientRect();
    dispatchEvent(new Event("focus"));
    await new Promise((resolve) => setTimeout(resolve, 20));
    return button.contains(document.elementFromPoint(x + width / 2, y + height / 2));
  });
  expect(isPressed).toBe(true);
  // The focus alone is enough to go on, since evaluate only looked at the place and pressed
  // nothing.
  await expect(line(first)).toBeHidden();
  await expect(chatList(first)).toContainText("More");
  await line(second).click();
  await expect(line(second)).toBeHidden();
});

test("a press that brings its user back from another window does what it says", async ({ person, peer, room }) => {
  const [ann, bo] = [await person("ann"), await peer("bo")];
  const roomId = await room([ann, bo], { name: "Harbour" });
  await bo.say(roomId, "Ahoy");
  const { page } = ann;
  const other = await page.context().newPage();
  // Lets another tab take the client while the button is in sight, then sends focus and click in
  // one go. Nothing can run between the two but their own handlers, so the press meets a tab that
  // hasn't got its client back.
  const comeBackWith = async (button: Locator) => {
    await expect(button).toBeVisible();
    await comeBackTo(other);
    await other.goto("/chats");
    await expectChats(other);
    await page.bringToFront();
    await button.evaluate((element: HTMLElement) => {
      dispatchEvent(new Event("focus"));
      element.click();
    });
  };

  await comeBackWith(page.getByTestId("room-notes-to-self"));
  // Room IDs begin with "!", so this waits for an actual chat rather than for the list.
  await page.waitForURL("**/chats/!*");
  await page.getByTestId(`room-${roomId}`).click();
  await row(page, "Ahoy").locator(".bubble").click({ button: "right" });
  // The menu is opened before the other tab takes over, so it has to stay open and usable through
  // the pause.
  await comeBackWith(page.getByRole("dialog").getByRole("button", { name: "Pin", exact: true }));
  await expect(row(page, "Ahoy").getByRole("img", { name: "Pinned message" })).toBeVisible();
});

/** Runs in each page before its scripts: on a busy machine, a tab hears late of what the others do, and lets go late. */
function slowDownLocks(): void {
  const { locks } = navigator;
  // Bound before request is replaced below: the browser's method needs its own LockManager, and
  // without this copy slowly would call itself.
  const request = locks.request.bind(locks);
  // Stands in for the form with options, so callers have to give them; the mode is read from
  // there.
  const slowly = async (name: string, options: LockOptions, callback: LockGrantedCallback<unknown>) => {
    const isShort = options.mode === "shared";
    try {
      return await request(name, options, async (lock) => {
        // The callback runs at once, but the lock lasts until the returned promise settles. A
        // shared lock is thus held for at least a second, even if the callback is done after 10
        // ms.
        const answer = callback(lock);
        if (isShort) await new Promise((resolve) => setTimeout(resolve, 1000));
        return await answer;
      });
    } catch (error) {
      // For other than shared locks, a failed or lost request is reported a second late, and with
      // the same error. This is the tab that still thinks it holds the lock.
      if (!isShort) await new Promise((resolve) => setTimeout(resolve, 1000));
      throw error;
    }
  };
  Object.assign(locks, { request: slowly });
}

test("the tab that the user came to last hears news, however late it hears of the others", async ({
  person,
  front,
  account,
}) => {
  const { page: first } = await person(account);
  const context = first.context();
  await context.addInitScript(slowDownLocks);
  // The init script counts only for pages loaded after it, so the tab that is already open has to
  // load again.
  await first.reload();
  await expectChats(first);
  const openTab = async () => {
    const tab = await context.newPage();
    await tab.goto("/chats");
    await expectChats(tab);
    return tab;
  };
  // Looks at the first tab only; each step of this test therefore has to end with the user there.
  const expectNews = async (name: string) => {
    await makeRoom(front.origin, account, { name });
    await expect(chatList(first)).toContainText(name);
  };

  const second = await openTab();
  await comeBackTo(first);
  await expectNews("News");
  // The look at the other tab is over before this one knows of it.
  await comeBackTo(second);
  // Follows the step before without a pause, so the first tab comes back while the locks of that
  // change are still being held or reported late.
  await comeBackTo(first);
  // Twice the added second, so delayed answers can arrive before the news is made. A tab that gave
  // way on hearing them would miss it.
  await first.waitForTimeout(2000);
  await expectNews("More");

  // While the first looks whether it is the last one open, the user comes to the second.
  const third = await openTab();
  await third.close();
  // 300 ms is well inside the second for which a shared lock is held, so the change of tabs falls
  // into the look.
  await second.waitForTimeout(300);
  await comeBackTo(second);
  await second.waitForTimeout(2000);
  await comeBackTo(first);
  await expectNews("Even more");
});

test("who reads further up in a chat finds the same rows after a look at another tab", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo] = [await person("ann"), await peer("bo")];
  const roomId = await room([ann, bo], { name: "Harbour", encrypted: false });
  // Enough messages to scroll through, so that reading further up is possible at all.
  await fill(bo, roomId, 70);
  const { page } = ann;
  await page.reload();
  await openChat(page, roomId);
  await wheel(page, -1500);
  await wheel(page, -1000);
  // The topmost row loses its date and its sender's name when older ones come.
  await expect(scroller(page)).not.toHaveAttribute("aria-busy", "true");
  // Begins to watch a row only after the older ones have been loaded, since their arrival changes
  // the row's height. The returned function is asked at the end for the largest shift.
  const furthest = await watchForJumps(await firstRowInView(page));

  const other = await page.context().newPage();
  await other.goto("/chats");
  await expectChats(other);
  const news = await fill(bo, roomId, 15);
  // The 15 messages are numbered from 0, so "Note 14" is the last. The other tab has them all
  // before the reader comes back.
  await expect(other.getByTestId(`room-${roomId}`)).toContainText("Note 14");
  await comeBackTo(page);
  // Attached, not visible: the newest row lies below what the reader sees, but shows that this tab
  // has caught up.
  await expect(rowOf(page, news.at(-1))).toBeAttached();
  await page.waitForTimeout(1000);
  expect(await furthest()).toBeLessThan(2);
});

test("history that is loaded in one tab is loaded in the others", async ({ person, newBrowser }) => {
  const ann = await person("ann");
  // The code is read in the first browser, because the second one has no keys of its own to start
  // from.
  const code = await keptBackupCode(ann.page, ann.userId);
  const atChats = await (await newBrowser()).newPage();
  await signIn(atChats, ann);
  await atChats.getByRole("button", { name: "Open Chats" }).click();
  await expectChats(atChats);
  await atChats.getByTestId("icon-nav-settings").click();
  const status = atChats.getByTestId("settings-row-chat-history");
  await expect(status).toContainText("Not loaded");

  // Both tabs stand at the restore step, but only inUse gets the code. The other two have to learn
  // of it from there.
  const [atSetup, inUse] = [await atChats.context().newPage(), await atChats.context().newPage()];
  for (const tab of [atSetup, inUse]) {
    await tab.goto("/login/setup?mode=restore");
    await expect(tab.getByTestId("secure-session-restore")).toBeVisible();
  }
  await openHistoryWith(inUse, code);
  await comeBackTo(atSetup);
  // The tab at the setup must move on to the chats by itself, without being given the code.
  await expectChats(atSetup);
  await comeBackTo(atChats);
  // The settings were open all along; the status has to change without a reload.
  await expect(status).toContainText("Backed up");
});

test("when the tab in use is closed, one of the others takes over, and none while it loads anew", async ({
  person,
  front,
  account,
}) => {
  const { page: first } = await person(account);
  const [second, third] = [await first.context().newPage(), await first.context().newPage()];
  for (const tab of [second, third]) {
    await tab.goto("/chats");
    await expectChats(tab);
  }
  // Registered once the three tabs have settled, with the third in use. From here on, a sync from
  // either of the others means that it took over.
  const running = new Set<string>();
  first.on("request", (request) => request.url().includes("/v3/sync") && running.add("first"));
  second.on("request", (request) => request.url().includes("/v3/sync") && running.add("second"));
  // During a reload the third tab is gone for a moment, which must not count as closed.
  await third.reload();
  await expectChats(third);
  // Longer than the others wait for a tab that has gone.
  await third.waitForTimeout(6000);
  expect([...running]).toEqual([]);

  await third.close();
  await makeRoom(front.origin, account, { name: "News" });
  // Exactly one of the two lists may show the news: 1 + 0 passes, while 1 + 1 would mean that both
  // tabs took over.
  await expect.poll(async () => (await countNews(first)) + (await countNews(second))).toBe(1);
  // The requests confirm it: the set holds each name once, however many syncs that tab made.
  expect([...running]).toHaveLength(1);
});
