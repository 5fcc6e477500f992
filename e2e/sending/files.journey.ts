import type { Page } from "@playwright/test";
import { expect } from "../harness/journey.ts";
import { attach, expectArrived, isUpload, test, textFile, write } from "./chatOfTwo.ts";

/** A second of one colour, 1280 × 720. */
async function recordVideo(page: Page): Promise<Buffer> {
  const bytes = await page.evaluate(async () => {
    const canvas = Object.assign(document.createElement("canvas"), { width: 1280, height: 720 });
    const pen = Object.assign(canvas.getContext("2d") as CanvasRenderingContext2D, { fillStyle: "teal" });
    const painting = setInterval(() => pen.fillRect(0, 0, 1280, 720), 50);
    const recorder = new MediaRecorder(canvas.captureStream(), { mimeType: "video/webm" });
    recorder.addEventListener("start", () => setTimeout(() => recorder.stop(), 1000));
    recorder.start();
    const { data } = await new Promise<BlobEvent>((resolve) => recorder.addEventListener("dataavailable", resolve));
    clearInterval(painting);
    return [...new Uint8Array(await data.arrayBuffer())];
  });
  return Buffer.from(bytes);
}

for (const encrypted of [true, false]) {
  test.describe(encrypted ? "in an encrypted room" : "in a plain room", () => {
    test.use({ encrypted });

    test("a picture and a video arrive whole and measured, the video with its poster", async ({ chat, front }) => {
      const { page, bo, roomId } = chat;
      const since = Date.now();
      const picture = await page.screenshot({ clip: { x: 0, y: 0, width: 300, height: 200 } });
      const video = await recordVideo(page);
      await attach(
        page,
        { name: "dock.png", mimeType: "image/png", buffer: picture },
        { name: "tide.webm", mimeType: "video/webm", buffer: video },
      );
      await write(page, "caption");
      await expectArrived(chat, ["dock.png", "tide.webm", "caption"]);

      const [{ content: dock }, { content: tide }] = [
        await bo.waitFor(roomId, "dock.png"),
        await bo.waitFor(roomId, "tide.webm"),
      ];
      expect(dock).toMatchObject({ msgtype: "m.image", info: { w: 300, h: 200, size: picture.length } });
      expect(tide).toMatchObject({ msgtype: "m.video", info: { w: 1280, thumbnail_info: { w: 640, h: 360 } } });
      const poster = { url: tide.info.thumbnail_url, file: tide.info.thumbnail_file };
      for (const { url, file } of [dock, tide, poster]) expect([!!file, !!url]).toEqual([encrypted, !encrypted]);
      expect(await bo.download(dock)).toEqual(picture);
      expect(await bo.download(tide)).toEqual(video);
      expect((await bo.download(poster)).toString("hex", 0, 2)).toBe("ffd8");

      const requests = front.requests.filter(({ startedAt }) => startedAt >= since);
      expect(requests.filter(isUpload).map(({ path }) => path.split("filename=")[1])).toEqual(
        encrypted ? ["encrypted", "encrypted", "encrypted"] : ["dock.png", "thumbnail.jpg", "tide.webm"],
      );
      expect(requests.filter(({ path }) => path.includes("/media/download/"))).toEqual([]);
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
