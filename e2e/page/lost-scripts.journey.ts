import { expect, test } from "../harness/journey.ts";

const isMainScript = (path: string) => /^\/assets\/index-[\w-]+\.js$/.test(path);

test("a page whose scripts are gone loads itself again, once", async ({ page, front }) => {
  const openings = () => front.requests.filter(({ path }) => path === "/login").length;
  const restore = front.intercept(({ path }) => (isMainScript(path) ? { status: 404 } : undefined));
  const before = openings();
  await page.goto("/login");
  await expect.poll(openings).toBe(before + 2);
  // Long enough for a loop to show itself.
  await page.waitForTimeout(1000);
  expect(openings()).toBe(before + 2);

  restore();
  await page.reload();
  await expect(page.locator("#root")).not.toBeEmpty();
});

test("the chosen theme shows before the app has loaded", async ({ page, front }) => {
  await page.emulateMedia({ colorScheme: "dark" });
  const restore = front.intercept(({ path }) => (isMainScript(path) ? "drop" : undefined));
  const root = page.locator("html");
  await page.addInitScript(() => sessionStorage.setItem("wyndlark.reloadedForScripts", String(Date.now())));
  await page.goto("/login");
  await expect(root).toHaveClass("dark");
  await page.evaluate(() => localStorage.setItem("tamsel-theme", '{"state":{"mode":"light"},"version":0}'));
  await page.reload();
  await expect(root).not.toHaveClass("dark");
  restore();
});
