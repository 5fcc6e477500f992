import { expect, expectChats, signIn, test } from "../harness/journey.ts";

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

test("a lost script of the encryption loads the page again once, not twice", async ({ newBrowser, account }) => {
  const page = await (await newBrowser({ serviceWorkers: "block" })).newPage();
  await signIn(page, account);
  await expectChats(page);
  let [loads, failures] = [0, 0];
  await page.route("**/assets/*.js", async (route) => {
    const response = await route.fetch();
    // The page's own guard comes first, and the encryption's must know of it.
    if (loads === 1) return await route.fulfill({ status: 404 });
    const isCryptoPackage = (await response.text()).includes("__wbindgen_");
    await route.fulfill(isCryptoPackage ? { status: 404 } : { response });
  });
  page.on("request", (request) => request.isNavigationRequest() && (loads += 1));
  page.on("console", (line) => loads > 1 && line.text().includes("Loading the page anew") && (failures += 1));
  await page.goto("/chats", { waitUntil: "commit" });
  await expect.poll(() => failures).toBeGreaterThan(0);
  // Long enough for a second guard to show itself.
  await page.waitForTimeout(2000);
  expect(loads).toBe(2);
  await page.unrouteAll({ behavior: "ignoreErrors" });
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
