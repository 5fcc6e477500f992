/*
 * Sends pictures, a video and text files through the composer and compares what the other user
 * receives with what went in. The media test runs once in an encrypted room and once in a plain
 * one, and then has the received video sent back to see it drawn and played. The remaining tests
 * disturb the sending, by dropped uploads or by an early reload, and check the order of arrival
 * and what the row says.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "@playwright/test";
import { expect } from "../harness/journey.ts";
import { expectDrawn, expectPlaying } from "../media/madeFiles.ts";
import { attach, expectArrived, isUpload, row, test, textFile, write } from "./chatOfTwo.ts";

/** 1280 × 720: a second of black, then two of teal. Its index stands at the end, as a camera writes it. */
const VIDEO = await readFile(new URL("../media/index-last.mp4", import.meta.url));

/**
 * The browser's resource timing lists what the page has loaded so far, so a match means that the
 * code for videos has been fetched. It must be absent while the files merely wait in the composer,
 * and present after the sending.
 */
const hasVideoCode = (page: Page) =>
  page.evaluate(() => performance.getEntriesByType("resource").some(({ name }) => /VideoPoster|Faststart/.test(name)));

/**
 * Runs inside the browser, so it can use nothing declared outside its own body. The picture is
 * shrunk to one pixel of four bytes, red, green, blue and alpha, and index 1 is green. A poster
 * from the black first second would give about 0, so a value above 100 means a teal frame.
 */
function greenOf(picture: HTMLImageElement): number | undefined {
  const pen = new OffscreenCanvas(1, 1).getContext("2d");
  pen?.drawImage(picture, 0, 0, 1, 1);
  return pen?.getImageData(0, 0, 1, 1).data[1];
}

for (const encrypted of [true, false]) {
  test.describe(encrypted ? "in an encrypted room" : "in a plain room", () => {
    test.use({ encrypted });

    test("a picture and a video arrive measured, the video with its poster and its index first", async ({
      chat,
      front,
    }) => {
      const { page, bo, roomId } = chat;
      const since = Date.now();
      const picture = await page.screenshot({ clip: { x: 0, y: 0, width: 300, height: 200 } });
      await attach(
        page,
        { name: "dock.png", mimeType: "image/png", buffer: picture },
        { name: "tide.mp4", mimeType: "video/mp4", buffer: VIDEO },
      );
      expect(await hasVideoCode(page)).toBe(false);
      await write(page, "caption");
      await expectArrived(chat, ["dock.png", "tide.mp4", "caption"]);
      expect(await hasVideoCode(page)).toBe(true);

      const [{ content: dock }, { content: tide }] = [
        await bo.waitFor(roomId, "dock.png"),
        await bo.waitFor(roomId, "tide.mp4"),
      ];
      expect(dock).toMatchObject({ msgtype: "m.image", info: { w: 300, h: 200, size: picture.length } });
      expect(tide).toMatchObject({
        msgtype: "m.video",
        info: { w: 1280, duration: 3000, thumbnail_info: { w: 640, h: 360 } },
      });
      const poster = { url: tide.info.thumbnail_url, file: tide.info.thumbnail_file };
      for (const { url, file } of [dock, tide, poster]) expect([!!file, !!url]).toEqual([encrypted, !encrypted]);
      expect(await bo.download(dock)).toEqual(picture);
      const received = await bo.download(tide);
      // Putting the index first reorders the parts without changing the length: moov, the index,
      // must now stand before mdat, the frames.
      expect(received).toHaveLength(VIDEO.length);
      expect(received.indexOf("moov")).toBeLessThan(received.indexOf("mdat"));
      expect((await bo.download(poster)).toString("hex", 0, 2)).toBe("ffd8");

      const requests = front.requests.filter(({ startedAt }) => startedAt >= since);
      // The poster goes up before its video, because the video's event has to name it. In the
      // encrypted room the request doesn't give away the file names.
      expect(requests.filter(isUpload).map(({ path }) => path.split("filename=")[1])).toEqual(
        encrypted ? ["encrypted", "encrypted", "encrypted"] : ["dock.png", "thumbnail.jpg", "tide.mp4"],
      );
      expect(requests.filter(({ path }) => path.includes("/media/download/"))).toEqual([]);

      // What the receiver got comes back as a file of his, so that nothing of it is on this device.
      const { info } = tide;
      await bo.send(roomId, {
        msgtype: "m.video",
        body: "back.mp4",
        info,
        ...(await bo.upload(roomId, received, "video/mp4")),
      });
      const tile = page.getByTestId("video-back.mp4");
      await expect(tile).toHaveText("0:03");
      await expectDrawn(tile.locator("img"), 640);
      expect(await tile.locator("img").evaluate(greenOf)).toBeGreaterThan(100);
      await tile.click();
      await expectPlaying(page, encrypted ? /^blob:/ : /^http/);
    });
  });
}

test("an upload that keeps breaking off fails visibly, and arrives ahead of its caption later", async ({
  chat,
  fault,
}) => {
  const undo = fault((request) => (isUpload(request) ? "drop" : undefined));
  await attach(chat.page, textFile("a.txt"));
  await write(chat.page, "caption");
  await expect(chat.page.getByText("Failed to send")).toBeVisible();
  undo();
  await expectArrived(chat, ["a.txt", "caption"]);
});

test("a file that a reload catches before the device has it says so, and holds nothing up", async ({ chat }) => {
  const { page } = chat;
  await attach(page, textFile("a.txt"));
  // A disk so slow that the file is never read.
  await page.evaluate(() => void (Blob.prototype.arrayBuffer = () => new Promise(() => {})));
  await write(page, "caption");
  await page.reload();

  await expectArrived(chat, ["caption"]);
  await expect(row(page, "a.txt")).toContainText("The file is no longer on this device");
  await row(page, "a.txt").getByRole("button", { name: "Remove" }).click();
  await expect(row(page, "a.txt")).toBeHidden();
  await page.reload();
  // Waiting for the caption first shows that the rows are drawn; on a page still loading, the
  // check below would pass for nothing.
  await expect(row(page, "caption")).toBeVisible();
  await expect(row(page, "a.txt")).toBeHidden();
});
