/*
 * Takes newcomers through the tour and mostly records what happens, in screenshots and console
 * lines for a person to read, with a few expectations that keep the run on its path. Each test
 * makes its own newcomer account and opens a page for it. One changes the account data while the
 * app is closed and slows the next load, one goes through the tour by keyboard, and one stops at
 * the no-tool step and narrows the window.
 */
import type { Page } from "@playwright/test";
import { test } from "../harness/agents.ts";
import { callApi, makeAccount } from "../harness/accounts.ts";
import { expect } from "../harness/journey.ts";

const ONBOARDING = "com.wyndlark.onboarding";
const shot = (page: Page, name: string) => page.screenshot({ path: `/tmp/j/b6p/${name}.png` });
const focused = (page: Page) =>
  page.evaluate(() => {
    const e = document.activeElement as HTMLElement | null;
    // With nothing focused, browsers usually give the body here, so a lost focus reads as "BODY"
    // and the start of the page's text.
    return e ? `${e.tagName} ${e.dataset.testid ?? ""} ${e.getAttribute("aria-label") ?? ""} ${(e.textContent ?? "").slice(0, 30)}` : "-";
  });

test("stale tips", async ({ homeserver, person }) => {
  const ann = await makeAccount(homeserver.url, "ann", { newcomer: true });
  const { page } = await person(ann);
  await page.getByTestId("button-tour-skip").click();
  await page.goto("/agents/new");
  await expect(page.getByTestId("tip-name")).toBeVisible();
  await page.waitForTimeout(3000);
  // Leaves the app before the account data changes, so no running page can take in the PUT below;
  // the next load is the first to meet it.
  await page.goto("about:blank");
  const path = `/user/${encodeURIComponent(ann.userId)}/account_data/${ONBOARDING}`;
  await callApi(homeserver.url, path, {
    method: "PUT",
    token: ann.accessToken,
    body: { newcomer: true, tour: "done", tips: { name: true } },
  });
  // Requests sent at the start of the next load are held for 5 s. The 9 s wait after that load
  // covers the delay and leaves about 4 s for the answer to show.
  await page.route(/\/_matrix\/.*(sync|account_data)/, async (route) => {
    await new Promise((r) => setTimeout(r, 5000));
    await route.continue().catch(() => {});
  });
  // Runs in the page before its own scripts, so the observer is there before the app draws
  // anything. It can't reach variables of the test, hence the list on window.
  await page.addInitScript(() => {
    const seen: string[] = [];
    Object.assign(window, { seen });
    new MutationObserver(() => {
      for (const e of document.querySelectorAll("[data-tour]")) {
        const t = (e as HTMLElement).dataset.testid ?? "";
        if (!seen.some((s) => s.startsWith(t))) seen.push(`${t} at ${performance.now()}`);
      }
    }).observe(document, { childList: true, subtree: true });
  });
  await page.goto("/agents/new");
  await page.waitForTimeout(9000);
  await shot(page, "stale");
  console.log("STALE seen:", await page.evaluate(() => (window as never as { seen: string[] }).seen));
});

test("keyboard", async ({ homeserver, person }) => {
  const ann = await makeAccount(homeserver.url, "ann", { newcomer: true });
  const { page } = await person(ann);
  await expect(page.getByTestId("button-tour-start")).toBeFocused();
  await page.keyboard.press("Enter");
  await expect(page.getByTestId("tour-agents")).toBeVisible();
  for (let i = 0; i < 4; i += 1) {
    // Logged before Tab is pressed, so entry 0 tells where the focus was when the step had opened.
    console.log("KB agents", i, await focused(page));
    await page.keyboard.press("Tab");
  }
  await page.getByTestId("button-tour-next").focus();
  await page.keyboard.press("Enter");
  await expect(page.getByTestId("tour-new-agent")).toBeVisible();
  for (let i = 0; i < 6; i += 1) {
    console.log("KB new-agent", i, await focused(page));
    await page.keyboard.press("Tab");
  }
  await page.keyboard.press("Escape");
  // isVisible answers at once, without waiting, so Escape gets 300 ms to take effect first.
  await page.waitForTimeout(300);
  console.log("after Escape", await page.getByTestId("tour-new-agent").isVisible());
  await page.getByTestId("button-tour-no-tool").focus();
  await page.keyboard.press("Enter");
  await expect(page.getByTestId("tour-no-tool")).toBeVisible();
  for (let i = 0; i < 4; i += 1) {
    console.log("KB no-tool", i, await focused(page));
    await page.keyboard.press("Tab");
  }
});

test("team chat row", async ({ homeserver, newBrowser, person }) => {
  const body = { username: "wyndlark", password: "correct horse battery", auth: { type: "m.login.dummy" } };
  await callApi(homeserver.url, "/register", { body }).catch(() => {});
  void newBrowser;
  const ann = await makeAccount(homeserver.url, "ann", { newcomer: true });
  const { page } = await person(ann);
  await page.getByTestId("button-tour-start").click();
  await page.getByTestId("button-tour-next").click();
  await page.getByTestId("button-tour-no-tool").click();
  await page.waitForTimeout(1000);
  await shot(page, "team-1");
  await expect(page.getByTestId("tour-no-tool")).toContainText("Wyndlark team");
  await page.waitForTimeout(500);
  await shot(page, "team-2");
  await page.setViewportSize({ width: 390, height: 844 });
  await page.waitForTimeout(800);
  await shot(page, "team-3");
});
