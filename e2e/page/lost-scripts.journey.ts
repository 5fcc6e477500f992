/*
 * Takes scripts away from a page in several ways and checks how it recovers. A script that is
 * answered with 404 makes the page load itself again, but once only; a dropped connection must
 * not, and leaves a message or a button to try again. Interceptors on the front or routes in the
 * browser cause the loss, and the functions they give back lift it. Counters of requests and load
 * events tell a single reload from a loop.
 */
import { expect, expectChats, signIn, test } from "../harness/journey.ts";

/**
 * Fits a path such as /assets/index-Ab3_x.js, and none of the chunks that are loaded later under
 * other names.
 */
const isMainScript = (path: string) => /^\/assets\/index-[\w-]+\.js$/.test(path);

test("a page whose scripts are gone loads itself again, once", async ({ page, front }) => {
  // Counts from the front's log, so openings that the page makes by itself are seen as well.
  const openings = () => front.requests.filter(({ path }) => path === "/login").length;
  const restore = front.intercept(({ path }) => (isMainScript(path) ? { status: 404 } : undefined));
  const before = openings();
  await page.goto("/login");
  // One for goto and one for the page's own reload.
  await expect.poll(openings).toBe(before + 2);
  // Long enough for a loop to show itself.
  await page.waitForTimeout(1000);
  expect(openings()).toBe(before + 2);

  restore();
  await page.reload();
  await expect(page.locator("#root")).not.toBeEmpty();
});

test("a lost script of the encryption loads the page again once, not twice", async ({ newBrowser, account }) => {
  // Playwright's routes don't see requests that a service worker makes, so the worker is kept out.
  const page = await (await newBrowser({ serviceWorkers: "block" })).newPage();
  await signIn(page, account);
  await expectChats(page);
  // `loads` counts navigations and steers the route below: during the first load every script is
  // missing, afterwards only the encryption's. `failures` counts the message only from the second
  // load on.
  let [loads, failures] = [0, 0];
  await page.route("**/assets/*.js", async (route) => {
    const response = await route.fetch();
    // The page's own guard comes first, and the encryption's must know of it.
    if (loads === 1) return await route.fulfill({ status: 404 });
    // The package is known by a text inside it, since its file name carries no promise.
    const isCryptoPackage = (await response.text()).includes("__wbindgen_");
    await route.fulfill(isCryptoPackage ? { status: 404 } : { response });
  });
  page.on("request", (request) => request.isNavigationRequest() && (loads += 1));
  page.on("console", (line) => loads > 1 && line.text().includes("Loading the page anew") && (failures += 1));
  // Waits only for the commit, because the page goes on to reload itself before it has finished
  // loading.
  await page.goto("/chats", { waitUntil: "commit" });
  await expect.poll(() => failures).toBeGreaterThan(0);
  // Long enough for a second guard to show itself.
  await page.waitForTimeout(2000);
  // The first load and one reload. A third would mean that each guard had reloaded for itself.
  expect(loads).toBe(2);
  // Handlers may still be at work when the journey ends, and their errors no longer matter.
  await page.unrouteAll({ behavior: "ignoreErrors" });
});

test("the chosen theme shows before the app has loaded", async ({ page, front }) => {
  await page.emulateMedia({ colorScheme: "dark" });
  // Without the main script, the class on the root can't come from the app.
  const restore = front.intercept(({ path }) => (isMainScript(path) ? "drop" : undefined));
  const root = page.locator("html");
  // Runs before the page's own scripts, on every load, so the stored time is always fresh.
  await page.addInitScript(() => sessionStorage.setItem("wyndlark.reloadedForScripts", String(Date.now())));
  await page.goto("/login");
  await expect(root).toHaveClass("dark");
  // The browser still prefers dark, so only the stored choice can take the class away after the
  // reload.
  await page.evaluate(() => localStorage.setItem("tamsel-theme", '{"state":{"mode":"light"},"version":0}'));
  await page.reload();
  await expect(root).not.toHaveClass("dark");
  restore();
});

test("for a script that a release has taken away an open page loads anew, and without a line it says what is wrong", async ({
  person,
  room,
  front,
}) => {
  const ann = await person("ann");
  const { page } = ann;
  const roomId = await room([ann], { name: "Harbour" });
  await page.getByTestId(`room-${roomId}`).click();
  const box = page.getByTestId("input-message");
  await box.fill("Half a sentence");
  // Counting starts when the chat is already open, so any load from here on is a reload.
  let loads = 0;
  page.on("load", () => (loads += 1));

  // Everything is dropped, not answered with 404: the page has to say so and stay as it is.
  const reconnect = front.intercept(() => "drop");
  await page.getByTestId("button-toggle-search").click();
  await expect(page.getByText("Check your connection and try again")).toBeVisible();
  reconnect();
  expect(loads).toBe(0);

  const threads = page.getByTestId("button-toggle-threads");
  const bringBack = front.intercept(({ path }) => (path.includes("/ThreadSidebar") ? { status: 404 } : undefined));
  // The wait is set up together with the click, so that a quick reload isn't missed.
  await Promise.all([page.waitForEvent("load"), threads.click()]);
  bringBack();
  // The unsent text must outlive the reload.
  await expect(box).toHaveValue("Half a sentence");
  await threads.click();
  await expect(page.getByText("No threads yet")).toBeVisible();
  expect(loads).toBe(1);
});

test("a page that can't be had without a line is tried again in the app", async ({ person, front }) => {
  const { page } = await person("ann", { phone: true });
  await page.getByTestId("bottom-nav-agents").tap();
  const connect = page.getByTestId("button-add-agent");
  await expect(connect).toBeVisible();
  const reconnect = front.intercept(() => "drop");
  await connect.tap();
  const again = page.getByRole("button", { name: "Try Again" });
  // The first try comes while the line is still down, and the button has to remain for another.
  await again.tap();
  await expect(again).toBeVisible();
  reconnect();
  await again.tap();
  await expect(page.getByTestId("input-agent-name")).toBeVisible();
});
