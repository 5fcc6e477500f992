/*
 * Puts the media views through failing downloads, files that no browser can decode, hasty double
 * clicks and a slow line. The faults are set before the step that would fetch, so the page's first
 * try already meets them. Most tests end by checking that the person still gets the picture, the
 * file or at least its name.
 */
import { openFilesTab } from "../files/steps.ts";
import { expect } from "../harness/journey.ts";
import { attach, test } from "../sending/chatOfTwo.ts";
import { expectDrawn, makePicture, makeVideo, post } from "./madeFiles.ts";

test("what an outage kept away comes by itself when the line is back", async ({ chat, fault }) => {
  const { page, bo, roomId } = chat;
  // The poster is uploaded by itself because the video's message only refers to it; its width of
  // 320 is what is expected later.
  const poster = await bo.upload(roomId, (await makePicture(page, "", 320, 180)).buffer, "image/jpeg");
  const undo = fault(({ path }) => (path.includes("/media/") ? "drop" : undefined));
  await post(bo, roomId, "m.image", await makePicture(page, "sea.jpg", 400, 300));
  await post(bo, roomId, "m.video", await makeVideo(page, "clip.webm"), { thumbnail_file: poster.file });
  await post(bo, roomId, "m.audio", { ...(await makeVideo(page, "")), name: "note.webm" });
  await expect(page.getByText("Couldn’t load this photo")).toBeVisible();
  await expect(page.getByTestId("audio-error-note.webm")).toBeVisible();

  // Going offline and back makes the browser announce that it is online again. The fault is lifted
  // in between, so that a retry set off by this finds the server answering.
  await page.context().setOffline(true);
  undo();
  await page.context().setOffline(false);
  await expectDrawn(page.getByTestId("image-sea.jpg").locator("img"), 400);
  await expectDrawn(page.getByTestId("video-clip.webm").locator("img"), 320);
  await expect(page.getByTestId("audio-note.webm")).toBeVisible();
});

for (const encrypted of [true, false]) {
  test.describe(encrypted ? "in an encrypted room" : "in a room in clear", () => {
    test.use({ encrypted });

    test("what the browser can neither draw nor play has its name, and is saved by it", async ({ chat }) => {
      const { page, bo, roomId } = chat;
      // A line of text stands in for each format, so decoding fails in any browser, whatever it
      // supports.
      const buffer = Buffer.from("No browser knows this");
      const sea = await post(bo, roomId, "m.image", { name: "sea.heic", mimeType: "image/heic", buffer });
      // Depending on the room, one of the two is undefined and drops out of the JSON. Either way
      // the thumbnail of "sky.jpg" is the undrawable file, and the width of 400 shows that the
      // original took its place.
      const thumbnail = { thumbnail_file: sea.content.file, thumbnail_url: sea.content.url };
      await post(bo, roomId, "m.image", await makePicture(page, "sky.jpg", 400, 300), thumbnail);
      await expectDrawn(page.getByTestId("image-sky.jpg").locator("img"), 400);
      const { content } = await post(bo, roomId, "m.audio", { name: "Talk 3.mp3", mimeType: "audio/mpeg", buffer });
      // The same bytes marked as a voice message get a player but no file card, unlike "Talk
      // 3.mp3", which has both.
      await bo.send(roomId, { ...content, body: "Spoken.ogg", "org.matrix.msc3245.voice": {} });
      for (const name of ["sea.heic", "Talk 3.mp3"]) {
        await expect(page.getByTestId(`file-${name}`)).toBeVisible();
        // The wait begins before the click, or a quick download could be missed.
        const saving = page.waitForEvent("download");
        await page.getByRole("link", { name: `Download ${name}` }).click();
        expect((await saving).suggestedFilename()).toBe(name);
      }
      await page.getByTestId("audio-Talk 3.mp3").getByTestId("button-audio-play").click();
      await expect(page.getByTestId("audio-error-Talk 3.mp3")).toBeVisible();
      await expect(page.getByTestId("audio-Spoken.ogg")).toBeVisible();
      await expect(page.getByTestId("file-Spoken.ogg")).toHaveCount(0);

      await openFilesTab(page);
      // A list of one pattern also demands exactly one entry, so neither the pictures nor the
      // voice message may be listed here.
      await expect(page.getByTestId("media-gallery-grid").getByRole("listitem")).toHaveText([/Talk 3\.mp3/]);
    });
  });
}

test("the second half of a double click neither closes nor pages what the first opened", async ({ chat }) => {
  const { page, bo, roomId } = chat;
  await post(bo, roomId, "m.image", await makePicture(page, "sea.jpg", 400, 300));
  await post(bo, roomId, "m.image", await makePicture(page, "sky.jpg", 400, 300));
  // The first click opens the viewer, and the second lands near its corner, where a click would
  // otherwise close it.
  await page.getByTestId("image-sea.jpg").dblclick({ position: { x: 3, y: 3 } });
  await expectDrawn(page.getByTestId("viewer-image"), 400);
  // A single click at the edge does close the viewer, so only the second half of a double click is
  // ignored.
  await page.getByTestId("media-viewer-overlay").click({ position: { x: 5, y: 300 } });
  await expect(page.getByTestId("media-viewer-overlay")).toBeHidden();

  // So low that the button to the previous picture comes to lie on the thumbnail of the last.
  await openFilesTab(page);
  await page.setViewportSize({ width: 390, height: 220 });
  const previous = page.getByTestId("button-previous-media");
  await page.getByTestId("media-gallery-grid").getByRole("button", { name: "Open sea.jpg" }).click();
  // The place can be measured only while the lightbox is open, but it is used after closing: the
  // first click then hits the last thumbnail, and the second the button that has appeared over it.
  const place = (await previous.boundingBox())!;
  const point = [place.x + place.width / 2, place.y + place.height / 2] as const;
  await page.getByTestId("button-close-lightbox").click();
  await page.mouse.dblclick(...point);
  // Had the second click counted, this would already read "1 / 2".
  await expect(page.getByTestId("media-lightbox")).toContainText("2 / 2");
  await previous.click();
  await expect(page.getByTestId("media-lightbox")).toContainText("1 / 2");
});

test.describe("in a plain room", () => {
  test.use({ encrypted: false });

  test("one's own photo never gives way to a slow line", async ({ chat: { page }, fault }) => {
    await attach(page, await makePicture(page, "mine.jpg", 400, 300));
    // Only GET requests are held up, so the upload goes through at once and the sent photo has to
    // be drawn from the bytes that the page already holds.
    fault(({ method, path }) => (method === "GET" && path.includes("/media/") ? { delayMs: 30_000 } : undefined));
    await page.getByTestId("button-send").click();
    await expect(page.getByTestId("image-pending-mine.jpg")).toBeVisible();
    await expectDrawn(page.getByTestId("image-mine.jpg").locator("img"), 400);
  });
});
