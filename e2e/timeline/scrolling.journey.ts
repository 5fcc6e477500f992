import type { Page } from "@playwright/test";
import { expect, signOut } from "../harness/journey.ts";
import {
  fill,
  firstRowInView,
  gate,
  markRead,
  openChat,
  rowOf,
  scroller,
  test,
  topOf,
  watchForJumps,
  wheel,
} from "./timeline.ts";

/** The same address also tells which messages have reactions. */
const isPaging = (path: string) => path.includes("/messages?") && !path.includes("related_by");

async function notesInView(page: Page): Promise<number[]> {
  return await scroller(page).evaluate((list) => {
    const { top, bottom } = list.getBoundingClientRect();
    const bodies = [...list.querySelectorAll("[data-testid='message-body']")];
    const inView = bodies.map((body) => ({
      box: body.getBoundingClientRect(),
      note: Number(body.textContent.slice(5)),
    }));
    return inView.filter(({ box }) => box.bottom > top && box.top < bottom).map(({ note }) => note);
  });
}

/** As a reader who sees none missing between two others. */
async function readOn(page: Page, pixels: number, until: number): Promise<void> {
  while (!(await notesInView(page)).includes(until)) {
    await wheel(page, pixels);
    await expect(async () => {
      const notes = await notesInView(page);
      expect(notes).toEqual(notes.map((_, index) => (notes[0] ?? NaN) + index));
    }).toPass();
  }
}

test("nothing moves while older rows, pictures and new messages come", async ({ harbour, front }) => {
  const { bo, roomId } = harbour;
  const ids = await fill(bo, roomId, 110, (index) => index % 7 === 0 && index < 84 && harbour.picture());
  const page = await harbour.enter();
  await expect(rowOf(page, ids.at(-1))).toBeInViewport();

  const rows = scroller(page).locator("[data-event-id]");
  while ((await rowOf(page, ids[0]).count()) === 0) {
    const held = gate();
    const undo = front.intercept(({ path }) => (isPaging(path) || path.includes("/media/") ? held.opened : undefined));
    await expect(async () => {
      await wheel(page, -10_000);
      await expect(page.getByTestId("loading-older-messages")).toBeVisible({ timeout: 500 });
    }).toPass();
    const before = await rows.count();
    const furthest = await watchForJumps(rows.nth(2).locator(".bubble"));
    undo();
    held.open();
    await expect.poll(() => rows.count()).toBeGreaterThan(before);
    await expect(rowOf(page, await bo.say(roomId, "Meanwhile"))).toBeAttached();
    expect(await furthest()).toBeLessThanOrEqual(1);
  }

  // At the very start a load brings nothing. Back at the end, the list follows again.
  await wheel(page, -20_000);
  await wheel(page, -100);
  await expect(page.getByTestId("button-scroll-to-latest")).toHaveText(/\d unread/);
  await expect(async () => {
    await wheel(page, 150);
    await page.getByTestId("button-scroll-to-latest").click({ timeout: 1000 });
  }).toPass();
  await expect(rows.last()).toBeInViewport({ ratio: 0.9 });
  await expect(rowOf(page, await bo.say(roomId, "The latest"))).toBeInViewport({ ratio: 0.9 });
});

test("a linked message stays in the centre while the pictures above it load", async ({
  harbour,
  front,
  account,
  person,
}) => {
  const { bo, roomId } = harbour;
  const ids = await fill(bo, roomId, 60, (index) => index === 14 && harbour.picture());
  const { page } = await person(account);
  const held = gate();
  const undo = front.intercept(({ path }) => (path.includes("/media/") ? held.opened : undefined));
  await page.goto(`/chats/${encodeURIComponent(roomId)}?event=${encodeURIComponent(ids[15] ?? "")}`);

  const linked = rowOf(page, ids[15]);
  await expect(linked.locator("[data-marked]")).toBeVisible();
  const furthest = await watchForJumps(linked);
  undo();
  held.open();
  await expect(rowOf(page, ids[14]).locator("img[src^='blob:']")).toBeVisible();
  expect(await furthest()).toBeLessThanOrEqual(1);
  const [row, view] = [await linked.boundingBox(), await scroller(page).boundingBox()];
  expect(Math.abs((row?.y ?? NaN) + (row?.height ?? 0) / 2 - (view?.y ?? 0) - (view?.height ?? 0) / 2)).toBeLessThan(2);
});

test("from an old message that a link leads to, nobody reads past a gap", async ({
  harbour,
  front,
  account,
  person,
}) => {
  const { bo, roomId } = harbour;
  const ids = await fill(bo, roomId, 200);
  // Else a receipt for what is read on the way would have the app load all that is unread behind it.
  await markRead(front.origin, account, roomId, ids.at(-1));
  const { page } = await person(account);
  const asked = () => front.requests.filter(({ path }) => isPaging(path)).length;
  const before = asked();
  const openLink = async () => {
    await page.goto(`/chats/${encodeURIComponent(roomId)}?event=${encodeURIComponent(ids[80] ?? "")}`);
    await expect(rowOf(page, ids[80]).locator("[data-marked]")).toBeVisible();
  };
  await openLink();
  await expect(rowOf(page, ids[80]).locator("[data-marked]")).toBeHidden();
  expect(asked()).toBe(before);

  const holdNewerRows = () => {
    const held = gate();
    const asked = gate();
    const undo = front.intercept(({ path }) => {
      if (!isPaging(path) || !path.includes("dir=f")) return undefined;
      asked.open();
      return held.opened;
    });
    const release = () => {
      undo();
      held.open();
    };
    return { asked: asked.opened, release };
  };
  const firstPage = holdNewerRows();
  await readOn(page, 300, 100);
  await firstPage.asked;
  const gapLine = page.getByTestId("loading-messages-between");
  await expect(gapLine).toHaveCount(1);
  const furthest = await watchForJumps(await firstRowInView(page));
  firstPage.release();
  await expect(rowOf(page, ids[110])).toBeAttached();
  expect(await furthest()).toBeLessThanOrEqual(1);
  await readOn(page, 500, 199);
  await expect(gapLine).toHaveCount(0);
  await readOn(page, -500, 0);

  // The button leads past all gaps, also when rows come into them on the way.
  await openLink();
  const onTheWay = holdNewerRows();
  await readOn(page, 300, 95);
  await onTheWay.asked;
  await expect(async () => {
    await wheel(page, 150);
    await page.getByTestId("button-scroll-to-latest").click({ timeout: 1000 });
  }).toPass();
  onTheWay.release();
  await expect(rowOf(page, ids[110])).toBeAttached();
  await expect(rowOf(page, ids.at(-1))).toBeInViewport({ ratio: 0.9 });
});

test("whoever reads around an old message comes back to it from another chat, and reads on from there", async ({
  harbour,
  account,
  person,
  room,
}) => {
  const { bo, roomId } = harbour;
  const other = await room([bo, account], { name: "Elsewhere", encrypted: false });
  const ids = await fill(bo, roomId, 160);
  const { page } = await person(account);
  await page.goto(`/chats/${encodeURIComponent(roomId)}?event=${encodeURIComponent(ids[50] ?? "")}`);
  await expect(rowOf(page, ids[50]).locator("[data-marked]")).toBeVisible();
  await openChat(page, other);
  await openChat(page, roomId);
  await expect(rowOf(page, ids[50])).toBeInViewport();
  await readOn(page, 300, 65);
  const row = await firstRowInView(page);
  const top = await topOf(row);

  await openChat(page, other);
  await openChat(page, roomId);
  await expect(rowOf(page, await bo.say(roomId, "Note 160"))).toBeAttached();
  await expect.poll(async () => Math.abs((await topOf(row)) - top)).toBeLessThanOrEqual(1);
  await readOn(page, 500, 160);
  await readOn(page, -500, 0);
});

test("a chat opens where it was left, also after a reload, until the user signs out", async ({
  harbour,
  account,
  room,
  front,
}) => {
  const { bo, roomId } = harbour;
  const other = await room([bo, account], { name: "Elsewhere", encrypted: false });
  const ids = await fill(bo, roomId, 120);
  // A look of less than half a second reads nothing, and the first unread message would be drawn like a place.
  await markRead(front.origin, account, roomId, ids.at(-1));
  const page = await harbour.enter();
  await expect(async () => {
    await wheel(page, -10_000);
    expect(await rowOf(page, ids[20]).count()).toBe(1);
  }).toPass();
  await wheel(page, (await topOf(rowOf(page, ids[35]))) - 100);
  const row = await firstRowInView(page);
  const top = await topOf(row);

  await openChat(page, other);
  await openChat(page, roomId);
  await expect.poll(() => topOf(row)).toBeCloseTo(top, 0);
  await page.reload();
  await expect.poll(() => topOf(row)).toBeCloseTo(top, 0);

  // Left at its end, it draws only its latest rows at first, and the others on the way up.
  await wheel(page, 20_000);
  await expect(rowOf(page, ids.at(-1))).toBeInViewport();
  await openChat(page, other);
  await openChat(page, roomId);
  await expect(rowOf(page, ids.at(-1))).toBeInViewport();
  await expect(rowOf(page, ids[60])).not.toBeAttached();
  await wheel(page, -20_000);
  await expect(rowOf(page, ids[60])).toBeAttached();
  await page.getByTestId("input-message").fill("On my way");
  await page.getByTestId("input-message").press("Enter");
  await expect(scroller(page).getByText("On my way")).toBeInViewport();

  const places = () =>
    page.evaluate(() => Object.keys(sessionStorage).filter((key) => key.startsWith("wyndlark.place.")));
  expect(await places()).toHaveLength(1);
  await signOut(page);
  await expect(page).toHaveURL(/login/);
  await expect(async () => expect(await places()).toEqual([])).toPass();
});

test("the list follows whoever goes up through it with the Tab key", async ({ harbour }) => {
  const { bo, roomId } = harbour;
  // A few of them fill the view: beyond the loaded ones, the key leads out of the list.
  const ids = await fill(bo, roomId, 40, (index) => ({
    msgtype: "m.text",
    body: `Note ${index}${"\nand so on".repeat(4)}`,
  }));
  const page = await harbour.enter();
  await expect(rowOf(page, ids.at(-1))).toBeInViewport();
  await page.getByTestId("input-message").focus();
  for (let press = 0; press < 14; press += 1) await page.keyboard.press("Shift+Tab");
  await expect(scroller(page).locator(":focus")).toBeInViewport({ ratio: 0.9 });
  await expect(rowOf(page, ids.at(-1))).not.toBeInViewport();
});

test("older rows that can't load are asked for with growing pauses, and come by themselves", async ({
  harbour,
  front,
}) => {
  const { bo, roomId } = harbour;
  await fill(bo, roomId, 90);
  const page = await harbour.enter();
  await expect(scroller(page)).not.toHaveAttribute("aria-busy", "true");

  const asked: number[] = [];
  const undo = front.intercept(({ path }) => {
    if (!isPaging(path)) return undefined;
    asked.push(Date.now());
    return { status: 500 };
  });
  await expect(async () => {
    await wheel(page, -10_000);
    expect(asked.length).toBeGreaterThan(0);
  }).toPass();
  await expect(page.getByTestId("older-messages-unavailable")).toHaveText(
    "Couldn't load earlier messages · trying again",
  );
  const rows = scroller(page).locator("[data-event-id]");
  const before = await rows.count();
  await expect.poll(() => asked.length).toBeGreaterThanOrEqual(3);
  undo();
  const [first = 0, second = 0, third = 0] = asked;
  expect(second - first).toBeGreaterThanOrEqual(1000);
  expect(third - second).toBeGreaterThanOrEqual(2000);

  await expect.poll(() => rows.count()).toBeGreaterThan(before);
  await expect(page.getByTestId("older-messages-unavailable")).toBeHidden();
});
