import type { Page } from "@playwright/test";
import { makeRoom } from "../harness/accounts.ts";
import { expect, expectChats, signIn, test } from "../harness/journey.ts";

/** The client writes what it keeps a little after each answer. */
async function untilKept(page: Page): Promise<void> {
  await page.waitForFunction(async () =>
    (await indexedDB.databases()).some(({ name }) => name?.includes("wyndlark-rooms")),
  );
  await page.waitForTimeout(1500);
}

test("chats show at once after a reload, with the server and without it", async ({ page, front, account }) => {
  const roomId = await makeRoom(front.origin, account, { name: "Ferry to Gotland" });
  await signIn(page, account);
  await expectChats(page);
  const room = page.getByTestId(`room-${roomId}`);
  await expect(room).toHaveText(/Ferry to Gotland/);
  await untilKept(page);

  const reloadedAt = Date.now();
  await page.reload();
  await expect(room).toBeVisible();
  const syncs = () =>
    front.requests.filter(({ path, startedAt }) => path.includes("/v3/sync") && startedAt >= reloadedAt);
  await expect.poll(() => syncs().length).toBeGreaterThan(0);
  for (const { path } of syncs()) expect(path).toContain("since=");

  const restore = front.intercept(({ path }) => (path.startsWith("/_matrix") ? "drop" : undefined));
  await page.reload();
  await expect(room).toBeVisible();
  const pill = page.getByTestId("network-status");
  await expect(pill).toHaveAttribute("data-status", /offline|reconnecting/);
  restore();
  await expect(pill).toHaveAttribute("data-status", "online");
  await expect(pill).toBeHidden();
});

test("a short outage stays unmentioned", async ({ page, front, account }) => {
  await signIn(page, account);
  await expectChats(page);
  const shown: string[] = [];
  await page.exposeFunction("noteShown", (text: string) => shown.push(text));
  await page.evaluate(() => {
    const watch = new MutationObserver(() => {
      const pill = document.querySelector('[data-testid="network-status"]');
      if (pill) (window as unknown as { noteShown(text: string): void }).noteShown(pill.textContent ?? "");
    });
    watch.observe(document.body, { childList: true, subtree: true });
  });
  const restore = front.intercept(({ path }) => (path.includes("/sync") ? { status: 502 } : undefined));
  await page.waitForTimeout(3000);
  restore();
  await page.waitForTimeout(4000);
  expect(shown).toEqual([]);
});

test("chats come up by themselves after starts that failed", async ({ newBrowser, front, account }) => {
  const roomId = await makeRoom(front.origin, account, { name: "Ferry to Gotland" });
  const page = await (await newBrowser({ serviceWorkers: "block" })).newPage();
  let moduleIsThere = true;
  await page.route("**/*.wasm", (route) => (moduleIsThere ? route.continue() : route.abort()));
  await signIn(page, account);
  await expectChats(page);
  await untilKept(page);

  moduleIsThere = false;
  // A start waits half a minute for the encryption module: here, half a second.
  await page.addInitScript(() => {
    const later = window.setTimeout;
    const sooner = (run: TimerHandler, delay?: number) => later(run, delay === 30_000 ? 500 : delay);
    Object.assign(window, { setTimeout: sooner });
  });
  await page.reload();
  await page.waitForTimeout(4000);
  await expect(page.getByTestId("chat-list")).toHaveText("");
  moduleIsThere = true;
  await expect(page.getByTestId(`room-${roomId}`)).toBeVisible();
});
