/*
 * Opens shared HTML pages that misbehave beside a chat, and checks that the user can go on
 * writing. One page never ends its script, one grabs the focus all the time, and one asks for it
 * while the user types. Each is sent and opened by sendingAndViewing and sits two frames deep in
 * the viewer. Where the keys went is read from the message box, from what Bo receives, and from
 * what the page noted itself.
 */
import { findChromium } from "../harness/findChromium.ts";
import { expect } from "../harness/journey.ts";
import { test, write } from "../sending/chatOfTwo.ts";
import { sendingAndViewing } from "./steps.ts";

// Without windows, Chromium runs all frames in the process of the page.
test.use({
  launchOptions: ({ launchOptions }, provide) => provide({ ...launchOptions, executablePath: findChromium() }),
});

test("a shared page whose script never ends holds up nothing but itself", async ({ chat: { page, bo, roomId } }) => {
  await sendingAndViewing(
    page,
    bo,
    roomId,
  )(
    "endless.html",
    `<p>Results</p><script>
    setTimeout(() => { while (true); }, 1000)</script>`,
  );
  const shown = page.getByTestId("file-viewer-page").contentFrame().frameLocator("iframe");
  await expect(shown.getByText("Results")).toBeVisible();
  // The endless loop starts a second after the page loads, so by now it is running.
  await page.waitForTimeout(1500);
  await write(page, "Still here");
  await bo.waitFor(roomId, "Still here");
  await page.getByTestId("button-file-viewer-close").click();
  await expect(page.getByTestId("file-viewer")).toBeHidden();
});

test("a shared page gets nothing of what the user writes beside it", async ({ chat: { page, bo, roomId } }) => {
  await sendingAndViewing(
    page,
    bo,
    roomId,
  )(
    "greedy.html",
    `<input id="box"><script>
    setInterval(() => { window.focus(); box.focus() }, 5)</script>`,
  );
  await expect(
    page.getByTestId("file-viewer-page").contentFrame().frameLocator("iframe").locator("#box"),
  ).toBeVisible();
  // Every 5 milliseconds the page takes the focus back, so this click alone doesn't win the keys.
  await page.getByTestId("input-message").click();
  // It has been ended, and shows as its source.
  await expect(page.getByTestId("file-viewer-code")).toContainText("box.focus()");
  // The browser needs a moment to take the keys back from it.
  await expect(async () => {
    // Selecting all first lets a new try replace what an earlier one left, where only some of the
    // keys had arrived.
    await page.keyboard.press("ControlOrMeta+a");
    await page.keyboard.type("For");
    await expect(page.getByTestId("input-message")).toHaveValue("For", { timeout: 1000 });
  }).toPass();
  // The line break is typed as Enter, which sends the message.
  await page.keyboard.type(" Bo only\n");
  await bo.waitFor(roomId, "For Bo only");
});

test("a shared page gets the keys only while the user is at it, however often they go between the two", async ({
  chat: { page, bo, roomId },
}) => {
  await sendingAndViewing(
    page,
    bo,
    roomId,
  )(
    "form.html",
    `<input id="box"><p id="seen"></p><script>
    addEventListener("keydown", ({ key }) => (seen.textContent += key));
    setTimeout(() => box.focus(), 4000)</script>`,
  );
  const shown = page.getByTestId("file-viewer-page").contentFrame().frameLocator("iframe");
  const input = page.getByTestId("input-message");
  // The box is measured from the corner of the main page, even inside frames, so the mouse can use
  // the numbers as they are.
  const { x, y, width, height } = (await shown.locator("#box").boundingBox())!;
  const middle = [x + width / 2, y + height / 2] as const;
  // The pointer rests on the shared page without a click, which must not count as being at it.
  await page.mouse.move(...middle);
  await input.focus();
  await page.keyboard.type("For Bo");
  // Long enough for somebody who looks for words.
  await page.waitForTimeout(5000);
  await page.keyboard.type(" only");
  await expect(input).toHaveValue("For Bo only");

  // Each round types the same key once on either side. A lost key would leave a gap in "abcd", and
  // a stray one would show up twice on the other side.
  for (const key of ["a", "b", "c", "d"]) {
    await page.mouse.move(...middle, { steps: 3 });
    await page.waitForTimeout(100);
    await page.mouse.click(...middle);
    await page.keyboard.press(key);
    await input.click();
    await page.keyboard.press(key);
  }
  await expect(shown.locator("#seen")).toHaveText("abcd");
  await expect(input).toHaveValue("For Bo onlyabcd");
});
