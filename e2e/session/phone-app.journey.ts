/*
 * Runs the app against a simulated phone bridge and checks what the phone's own store and native
 * calls do for a session. The tests take page and bridge from person, send native events with
 * emit, and read back bridge.preferences and bridge.calls. They cover a web view that loses its
 * storage with and without the phone's copy being of use, the sign-out on both platforms, and the
 * place of the text field above a keyboard.
 */
import { expect, expectChats, keptSession, test } from "../harness/journey.ts";

/**
 * The native calls that a sign-out must make. Both platforms share the first two; the others exist
 * for one platform only in this table.
 */
const PLATFORMS = [
  { platform: "android", clears: ["Push.clearAll", "AlertKeys.forget", "Calls.clearSession"] },
  { platform: "ios", clears: ["Push.clearAll", "AlertKeys.forget", "Push.clearSession", "SealKey.delete"] },
] as const;

for (const { platform, clears } of PLATFORMS) {
  test(`on ${platform} the phone keeps the session, and forgets it at the sign-out`, async ({ person }) => {
    const { page, bridge } = await person("ann", { bridge: platform });
    const { accessToken } = await keptSession(page);
    // Joins the stored values into one text, so the token is found also inside a longer record and
    // under any key.
    const onPhone = () => [...bridge.preferences.values()].join();
    expect(onPhone()).toContain(accessToken);
    // The system may empty a web view's storage; the phone's own store is what counts.
    await page.evaluate(() => localStorage.clear());
    await page.reload();
    await expectChats(page);

    await page.goto("/settings");
    const question = page.getByTestId("dialog-sign-out");
    if (platform === "android") {
      await page.getByTestId("settings-row-sign-out").click();
      await expect(question).toBeVisible();
      // With the question open, the back button must close just that: the address stays /settings
      // although the event says there is a page to go back to.
      await bridge.emit("App.backButton", { canGoBack: true });
      await expect(question).toBeHidden();
      await expect(page).toHaveURL(/\/settings$/);
    }

    // None of the calls may have come before the sign-out; otherwise the check after it would pass
    // without it.
    for (const name of clears) expect(bridge.calls(name), name).toEqual([]);
    await page.getByTestId("settings-row-sign-out").click();
    await page.getByTestId("button-confirm-sign-out").click();
    await page.waitForURL("**/login");
    // Polled, because the login page can appear before the last native call has been made.
    for (const name of clears) await expect.poll(() => bridge.calls(name), name).not.toEqual([]);
    expect(onPhone()).not.toContain(accessToken);
  });
}

test("a phone whose web view was emptied, keys and all, ends its session", async ({ person, front }) => {
  const { page } = await person("ann", { bridge: "android" });
  await page.goto("/terms");
  const browser = await page.context().newCDPSession(page);
  // Here IndexedDB goes as well, unlike above. The phone still has its session, but the keys that
  // belong to it are lost, so the session can't be resumed.
  await browser.send("Storage.clearDataForOrigin", { origin: front.origin, storageTypes: "indexeddb,local_storage" });
  await page.goto("/");
  await expect(page.getByText("You were signed out")).toBeVisible();
});

test("on an iPhone what is being written stands above the keyboard", async ({ person, room }) => {
  const ann = await person("ann", { bridge: "ios" });
  await ann.page.getByTestId(`room-${await room([ann])}`).click();
  const text = ann.page.getByRole("textbox");
  await text.click();
  await ann.bridge.emit("Keyboard.keyboardWillShow", { keyboardHeight: 336 });
  // Distance from the field's lower edge to the bottom of the window. No real keyboard shrinks the
  // window here, so with a height of 336 only the app's own layout can lift the field above 336.
  const lowerEdge = () => text.evaluate((field) => innerHeight - field.getBoundingClientRect().bottom);
  await expect.poll(lowerEdge).toBeGreaterThan(336);
  await ann.bridge.emit("Keyboard.keyboardWillHide");
  await expect.poll(lowerEdge).toBeLessThan(100);
});
