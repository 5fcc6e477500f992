/*
 * Checks the pane that shows a file beside the chat: how it renders by kind, what it refuses by
 * size, and how it shares its place with a thread. The files come as messages from a peer, and the
 * requests recorded at the front tell whether a file was fetched. One viewer serves them in turn,
 * so each check has to come before the next file is opened.
 */
import { expectAccessible } from "../harness/accessible.ts";
import { expect } from "../harness/journey.ts";
import { attach, test, textFile } from "../sending/chatOfTwo.ts";
import { openFromList, thread } from "../threads/threadPane.ts";
import { sendingAndViewing, viewButton } from "./steps.ts";

const LIMIT = 5 * 1024 * 1024;

test("text, code and Markdown open beside the chat; what is too large is not fetched", async ({ chat, front }) => {
  const { page, bo, roomId } = chat;
  const view = sendingAndViewing(page, bo, roomId);
  const viewer = page.getByTestId("file-viewer");
  const body = page.getByTestId("file-viewer-body");

  await view("plan.md", "# Plan\n\n- **first** step");
  await expect(page.getByTestId("file-viewer-markdown").getByRole("heading")).toHaveText("Plan");
  await expectAccessible(page);
  await page.getByRole("radio", { name: "Source" }).click();
  await expect(page.getByTestId("file-viewer-code")).toContainText("# Plan");

  // The lines hold a less-than sign, ampersands and quotes, which have to come out of the
  // highlighting unchanged.
  const code = Array.from({ length: 1500 }, (_, line) => `let a${line} = b < c && "d";`).join("\n");
  await view("long.ts", `${code}\n`);
  await expect(viewer).toContainText("1500 lines");
  await expect(body.locator(".token.keyword").first()).toHaveText("let");
  await body.evaluate((element) => element.scrollTo(0, element.scrollHeight));
  // The numbers are read from an attribute and not from text, in keeping with the selection below,
  // which must hold the code alone.
  await expect(body.locator(".gutter").last()).toHaveAttribute("data-numbers", /\n1500$/);
  // Selecting takes in all 1500 lines, also those scrolled out of sight. Waiting for a frame and
  // then a task lets the page react to the new selection before it is read.
  const selected = await page.getByTestId("file-viewer-code").evaluate(async (element) => {
    getSelection()!.selectAllChildren(element);
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    return String(getSelection());
  });
  expect(selected.trimEnd()).toBe(code);

  // Escape closes the viewer only when pressed inside it; in the message field it has to leave the
  // viewer open.
  await page.getByTestId("input-message").press("Escape");
  await expect(viewer).toBeVisible();
  await body.press("Escape");
  await expect(viewer).toBeHidden();

  // Exactly 5,242,880 bytes still open, and one byte more is refused.
  await view("full.log", "x".repeat(LIMIT));
  await expect(page.getByTestId("file-viewer-text")).toBeVisible();
  const { mediaId } = await view("over.log", "x".repeat(LIMIT + 1));
  await expect(body).toContainText("Too large to view here");
  // With no size stated, the message gives nothing to refuse the file by, so the outcome is
  // another text than for over.log. Downloading still has to work.
  await view("unsized.log", "x".repeat(LIMIT + 1), { size: undefined });
  await expect(body).toContainText("This file couldn't be read");
  // The id is that of over.log, whose stated size is enough to turn it away without a single
  // request.
  expect(front.requests.filter(({ path }) => path.includes(mediaId))).toEqual([]);

  const download = page.waitForEvent("download");
  await body.getByRole("button", { name: "Download" }).click();
  expect((await download).suggestedFilename()).toBe("unsized.log");
  await expect(page.getByTestId("file-unsized.log")).toHaveAttribute("data-file-state", "saved");

  // This file is only attached and not sent yet, so it is read from the device and has no download
  // button.
  await attach(page, textFile("waiting.txt"));
  await page.getByTestId("button-open-attachment").click();
  await expect(body).toHaveText("Inside waiting.txt");
  await expect(page.getByTestId("button-file-viewer-download")).toBeHidden();
});

test("the viewer covers a thread unread, is wide only for a while, and goes with the chat", async ({ chat, fault }) => {
  const { page, bo, roomId } = chat;
  const viewer = page.getByTestId("file-viewer");
  // Rounded, because a box can measure fractions of a pixel and the widths are compared for
  // equality later.
  const width = async () => Math.round((await viewer.boundingBox())!.width);

  // Without the renderer's script the app goes on. While the site answers, the page would load anew for it.
  const mend = fault(({ path }) => (path === "/" || path.includes("/PdfView-") ? "drop" : undefined));
  await sendingAndViewing(page, bo, roomId)("a.pdf", "%PDF");
  await expect(viewer).toContainText("Check your connection");
  mend();

  const usual = await width();
  await page.getByTestId("button-file-viewer-wide").click();
  await expect.poll(width).toBeGreaterThan(usual + 100);
  await page.getByTestId("button-file-viewer-close").click();
  await viewButton(page, "a.pdf").click();
  // Closing ends the wide state, so the file opens again at the width measured first.
  await expect.poll(width).toBe(usual);
  await page.getByTestId("button-file-viewer-close").click();

  const rootId = await bo.say(roomId, "Root");
  await bo.sayInThread(roomId, rootId, "First reply");
  await openFromList(page, "Root");
  await expect(thread(page)).toContainText("First reply");
  await viewButton(page, "a.pdf").click();
  await expect(thread(page)).toBeHidden();
  await bo.sayInThread(roomId, rootId, "Unseen reply");
  // The text of a hidden element can be read too. This shows that the reply has reached the
  // covered thread, and still it must count as unread until the viewer is closed.
  await expect(thread(page)).toContainText("Unseen reply");
  await expect(page.getByTestId("threads-unread-count")).toHaveText("1");
  await page.getByTestId("button-file-viewer-close").click();
  await expect(page.getByTestId("threads-unread-count")).toBeHidden();

  await viewButton(page, "a.pdf").click();
  await page.getByTestId("button-file-viewer-wide").click();
  // The entry may be a link or a button, and first keeps the click from failing if both are there.
  await page
    .getByRole("link", { name: /^Contacts/ })
    .or(page.getByRole("button", { name: /^Contacts/ }))
    .first()
    .click();
  await expect(page.getByTestId("conversation")).toBeHidden();
  await page.goBack();
  await expect(thread(page)).toBeVisible();
  await expect(viewer).toBeHidden();
  // Widening the viewer must not be stored as a layout of the thread's panel.
  expect(await page.evaluate(() => localStorage.getItem("tamsel:panel-layout:thread-panel"))).toBeNull();
});
