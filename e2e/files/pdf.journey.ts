/*
 * Opens made PDFs in the viewer and checks both what is drawn and what is loaded or kept for it.
 * The first test follows one long file: the renderer arrives only with the first PDF, far pages
 * lose their canvas, and a zoom keeps the spot under the pointer. The second goes through fonts,
 * scans, a lost worker and files that can't be read. Drawing is judged by darkest, which reads
 * pixels, so it has to wait until the sheet is marked as drawn.
 */
import type { Locator, Page } from "@playwright/test";
import { expectAccessible } from "../harness/accessible.ts";
import { expect } from "../harness/journey.ts";
import { test } from "../sending/chatOfTwo.ts";
import { LOCKED, makePdf } from "./madePdf.ts";
import { sendingAndViewing } from "./steps.ts";

const sheetsOf = (page: Page) => (number: number) => page.locator(`[data-page="${number}"]`);

/**
 * Gives the least of all colour and alpha values: 255 for a white sheet, 0 once there is black
 * ink. A canvas that nobody has drawn on is transparent and gives 0 as well, hence the wait for
 * data-drawn before each call.
 */
const darkest = (sheet: Locator) =>
  sheet.locator("canvas").evaluate((canvas: HTMLCanvasElement) => {
    const { data } = canvas.getContext("2d")!.getImageData(0, 0, canvas.width, canvas.height);
    return data.reduce((least, value) => Math.min(least, value));
  });

test("a long PDF loads its renderer late, keeps the spot under a zoom, and frees far pages", async ({ chat }) => {
  const { page, bo, roomId } = chat;
  const view = sendingAndViewing(page, bo, roomId);
  // Joins the names in one string, so that a single pattern can also ask for an order, as in
  // PdfView before LiberationSans.
  const fetched = () =>
    page.evaluate(() =>
      performance
        .getEntriesByType("resource")
        .map(({ name }) => name)
        .join(" "),
    );
  const sheet = sheetsOf(page);

  expect(await fetched()).not.toMatch(/FileViewer-|MediaGallery-|SharePicker-/);
  await view("notes.txt", "No PDF yet");
  await expect(page.getByTestId("file-viewer-text")).toHaveText("No PDF yet");
  // A text file must not bring in the PDF renderer, its worker or its fonts.
  expect(await fetched()).not.toMatch(/PdfView-|pdf\.worker|\.ttf|\.pfb|\.bcmap/);

  await view("long.pdf", makePdf({ pages: 300 }));
  await expect(sheet(1)).toHaveAttribute("data-drawn");
  expect(await darkest(sheet(1))).toBe(0);
  // The file names Helvetica without bringing it along, so a substitute font has to be fetched.
  expect(await fetched()).toMatch(/PdfView-.*LiberationSans/);
  await expect(page.getByTestId("file-viewer")).toContainText("300 pages");

  const controls = page.getByTestId("pdf-controls");
  await expect(controls).toHaveAttribute("inert");
  await sheet(150).evaluate((element) => element.scrollIntoView({ block: "center" }));
  await expect(sheet(150)).toHaveAttribute("data-drawn");
  // Page 1 is far away now and has given up its canvas, which would otherwise hold memory.
  await expect(sheet(1).locator("canvas")).toHaveCount(0);
  await sheet(150).click();
  await expect(page.getByTestId("pdf-page-count")).toHaveText("150 / 300");
  await expect(page.getByTestId("button-pdf-zoom-fit")).toBeDisabled();
  await expectAccessible(page);

  // From here on the page is never without a canvas, and gets a new one only for a new size.
  const changes = await sheet(150).evaluateHandle((element) => {
    const seen: number[] = [];
    new MutationObserver(() => seen.push(element.childElementCount)).observe(element, { childList: true });
    return seen;
  });
  const before = (await sheet(150).boundingBox())!;
  const spot = { x: before.x + before.width * 0.7, y: before.y + before.height * 0.3 };
  // A wheel event with ctrlKey is how browsers report a pinch. Five times -20 makes -100, which is
  // expected to enlarge the page by e, about 2.72, so each event contributes about 1.22.
  await page.getByTestId("file-viewer-pdf").evaluate((scroller, { x: clientX, y: clientY }) => {
    for (let turn = 0; turn < 5; turn += 1) {
      scroller.dispatchEvent(new WheelEvent("wheel", { ctrlKey: true, deltaY: -20, clientX, clientY }));
    }
  }, spot);
  await expect.poll(() => changes.jsonValue()).toEqual([1]);
  const after = (await sheet(150).boundingBox())!;
  expect(after.width / before.width).toBeCloseTo(Math.E, 1);
  // The spot lay 70% across and 30% down the page, and that same part of the larger page must
  // still be under the pointer.
  expect(Math.abs(after.x + after.width * 0.7 - spot.x)).toBeLessThan(3);
  expect(Math.abs(after.y + after.height * 0.3 - spot.y)).toBeLessThan(3);

  await expect(controls).toHaveAttribute("inert");
  await page.mouse.click(spot.x, spot.y);
  await page.getByTestId("button-pdf-zoom-in").click();
  await expect(page.getByTestId("button-pdf-zoom-fit")).toHaveText("150%");
  // The pointer rests on the controls all this time, and they must still take a click afterwards.
  await page.waitForTimeout(3300);
  await page.getByTestId("button-pdf-zoom-fit").click({ timeout: 2000 });
  await page.getByTestId("button-file-viewer-wide").click();
  // Back at fit, the page grows with the wider viewer, and the place in the file stays.
  await expect.poll(async () => (await sheet(150).boundingBox())!.width).toBeGreaterThan(before.width + 50);
  await expect(page.getByTestId("pdf-page-count")).toHaveText("150 / 300");
});

test("Chinese text and scans are drawn, also after the worker was lost once; a bad file says so", async ({
  chat,
  fault,
}) => {
  const { page, bo, roomId } = chat;
  const view = sendingAndViewing(page, bo, roomId);
  const sheet = sheetsOf(page);

  // Drops each request for the worker until mend is called. The files after it must open in the
  // same page, so the failure must not be remembered.
  const mend = fault(({ path }) => (path.includes("/pdf.worker") ? "drop" : undefined));
  await view("first.pdf", makePdf());
  await expect(page.getByTestId("file-viewer-body")).toContainText("Check your connection");
  mend();

  // The last value is the darkest one expected: black for text and fax, middle grey for the photo.
  // A scan that wasn't decoded would miss the 128.
  for (const [name, bytes, ink] of [
    ["chinese.pdf", makePdf({ chinese: "港口的方案 Plan" }), 0],
    ["fax.pdf", makePdf({ scan: "fax" }), 0],
    ["photo.pdf", makePdf({ scan: "jpeg2000" }), 128],
  ] as const) {
    await view(name, bytes);
    await expect(sheet(1)).toHaveAttribute("data-drawn");
    expect(await darkest(sheet(1)), name).toBe(ink);
  }
  expect(await (await page.request.get("/licences/pdfjs-dist/standard_fonts/LICENSE_LIBERATION.txt")).text()).toContain(
    "LIBERATION FONT",
  );

  for (const [name, bytes] of [
    ["damaged.pdf", makePdf().subarray(0, 60)],
    ["locked.pdf", makePdf({ trailer: LOCKED })],
  ] as const) {
    await view(name, bytes);
    await expect(page.getByTestId("file-viewer-body")).toContainText("This file couldn't be read");
  }
  await page.getByTestId("button-file-viewer-close").click();
  // Closing the viewer must end the worker, also when the last file could not be opened.
  await expect.poll(() => page.workers().filter((worker) => worker.url().includes("pdf.worker"))).toEqual([]);
});
