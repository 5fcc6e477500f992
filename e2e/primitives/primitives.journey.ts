/*
 * Builds the page of primitives with Vite into a temporary folder, serves it, and tries out its
 * dialogs, menus and tips in a browser, with no front or homeserver. The build and the server are
 * shared by all journeys here, while each of them opens the page afresh. Most checks follow the
 * focus and the Escape key: who gets it, who must leave it alone, and where the focus goes
 * afterwards. Listeners that are added in the page record how far a key has come.
 */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { expect, type Page, test } from "@playwright/test";
import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { build, preview, type PreviewServer } from "vite";
import { expectAccessible } from "../harness/accessible.ts";

// One worker for the whole file: the page is built once.
test.describe.configure({ mode: "default" });

let folder: string;
let server: PreviewServer;

test.beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), "wyndlark-primitives-"));
  const root = fileURLToPath(new URL("../..", import.meta.url));
  // No config file is read, so the plugins that the page needs are named in the build below.
  const shared = { root, configFile: false, publicDir: false, logLevel: "error" } as const;
  await build({
    ...shared,
    plugins: [react(), tailwindcss()],
    build: { outDir: folder, minify: false, rolldownOptions: { input: join(root, "primitives.html") } },
  });
  // Port 0 asks for a free one; the address is read from resolvedUrls later.
  server = await preview({ ...shared, build: { outDir: folder }, preview: { port: 0 } });
});
test.afterAll(async () => {
  // The server goes first, since it serves from the folder that is then removed.
  await server.close();
  await rm(folder, { recursive: true });
});

test.beforeEach(async ({ page }) => {
  await page.goto(new URL("primitives", server.resolvedUrls?.local[0]).href);
  // The page is ready only when its first button has been rendered.
  await page.getByTestId("open-dialog").waitFor();
});

const focusedText = (page: Page) => page.evaluate(() => document.activeElement?.textContent);

test("Escape closes the topmost overlay only, and the focus goes back to where it was", async ({ page }) => {
  // Leaves a mark on the body if an Escape gets as far as the document. At the end there must be
  // none, although two overlays were closed with that key.
  await page.evaluate(() => {
    document.addEventListener(
      "keydown",
      ({ key }) => key === "Escape" && document.body.setAttribute("data-heard", key),
    );
  });
  // Pressed by keyboard, so that the opener has the focus and the dialog has something to give it
  // back to.
  await page.getByTestId("open-settings").press("Enter");
  await page.getByTestId("ask").press("Enter");
  await expect(page.getByRole("dialog", { name: "Delete conversation?" })).toBeFocused();

  await page.keyboard.press("Escape");
  await expect(page.getByTestId("question")).toBeHidden();
  await expect(page.getByRole("dialog", { name: "settings" })).toBeVisible();
  // Polled, because the focus may return a moment after the overlay is hidden.
  await expect.poll(() => focusedText(page)).toBe("Ask");

  await page.keyboard.press("Escape");
  await expect(page.getByRole("dialog")).toHaveCount(0);
  await expect.poll(() => focusedText(page)).toBe("settings");
  await expect(page.locator("body")).not.toHaveAttribute("data-heard");
});

test("Escape belongs to an input method while it composes, and to a field that wants it", async ({ page }) => {
  await page.getByTestId("open-confirm").press("Enter");
  const question = page.getByRole("dialog");
  // An Escape during composition cancels what is being typed, so the dialog must not take it as
  // its own.
  await question.dispatchEvent("keydown", { key: "Escape", isComposing: true, bubbles: true });
  await question.evaluate((dialog) => {
    // The field's listener runs before those further up the tree, so they see an event that is
    // already claimed.
    const field = dialog.appendChild(document.createElement("input"));
    field.addEventListener("keydown", (event) => event.preventDefault());
    field.focus();
  });
  await page.keyboard.press("Escape");
  // The dialog is visible at first in any case; the pause gives a wrong closing time to show.
  await page.waitForTimeout(200);
  await expect(question).toBeVisible();
});

test("a menu stands under its anchor and takes the focus; a press beside it closes it", async ({ page }) => {
  const anchor = page.getByTestId("open-context");
  await anchor.press("Enter");
  await expect(page.getByRole("button", { name: "First" })).toBeFocused();
  const [menuBox, anchorBox] = [await page.getByRole("dialog").boundingBox(), await anchor.boundingBox()];
  // The menu starts 8 pixels below the anchor: one at 100 with a height of 32 puts it at 140. Zero
  // digits allow for less than half a pixel of difference.
  expect(menuBox?.y).toBeCloseTo((anchorBox?.y ?? 0) + (anchorBox?.height ?? 0) + 8, 0);
  await page.mouse.click(1200, 700);
  await expect(page.getByRole("dialog")).toHaveCount(0);
});

test("a tip shows to the keyboard, not when a dialog gives the focus back", async ({ page }) => {
  const button = page.getByTestId("with-tooltip");
  const cancel = page.getByRole("button", { name: "Cancel" }).last();
  // The focus comes back in both cases, after a click on Cancel and after Escape, and neither may
  // show the tip.
  for (const close of [() => cancel.click(), () => page.keyboard.press("Escape")]) {
    await button.click();
    await expect(cancel).toBeVisible();
    await close();
    await expect(button).toBeFocused();
    // With the pointer resting on the button, a tip could come from hovering.
    await page.mouse.move(0, 0);
    await page.waitForTimeout(200);
    await expect(page.getByRole("tooltip")).toHaveCount(0);
  }
  // Leaving the button and coming back by Tab gives it the focus from the keyboard, which does
  // call for the tip.
  await page.keyboard.press("Shift+Tab");
  await page.keyboard.press("Tab");
  await expect(page.getByRole("tooltip")).toHaveText("Opens after a moment");

  // Escape isn't the tip's alone: it may lie over a menu.
  await page.evaluate(() =>
    addEventListener("keydown", (key) => document.body.setAttribute("data-taken", String(key.defaultPrevented))),
  );
  // The window hears the key last. "false" shows both that the key got there and that nobody had
  // claimed it, though the tip closed.
  await page.keyboard.press("Escape");
  await expect(page.getByRole("tooltip")).toHaveCount(0);
  await expect(page.locator("body")).toHaveAttribute("data-taken", "false");
});

test("nothing on the page of primitives keeps anybody out", async ({ page }) => {
  await expectAccessible(page);
});
