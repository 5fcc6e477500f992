/*
 * Follows pictures and videos from sending to viewing, and counts what the page asks the server
 * for on the way. The media ID that post returns is looked up among the paths the front has
 * recorded, so a second fetch of the same file shows as an extra entry. The first two tests run
 * once for a plain and once for an encrypted room, as the server can scale only what it can read.
 * The last one gives the page an iPhone's bridge and makes its stream fail.
 */
import type { Front } from "../../deployment/front/startFront.ts";
import { expectAccessible } from "../harness/accessible.ts";
import { expect } from "../harness/journey.ts";
import { attach, test } from "../sending/chatOfTwo.ts";
import { expectDrawn, expectPlaying, makePicture, makeVideo, post } from "./madeFiles.ts";

/** "thumbnail" or "download" for each time that the server was asked for a file. */
const askedFor = (front: Front, mediaId: string) =>
  front.requests.flatMap(({ path }) => (path.includes(mediaId) ? (/thumbnail|download/.exec(path) ?? []) : []));

for (const encrypted of [false, true]) {
  test.describe(encrypted ? "in an encrypted room" : "in a plain room", () => {
    test.use({ encrypted });

    test("a picture is fetched once, as small as can be, zooms, and is kept on the device", async ({
      chat,
      front,
      fault,
    }) => {
      const { page, bo, roomId } = chat;
      const { content, mediaId } = await post(bo, roomId, "m.image", await makePicture(page, "sea.jpg", 2000, 1500));
      // The same content goes out again, so two messages share one media ID and should cost one
      // request.
      await bo.send(roomId, content);
      const shown = page.getByTestId("image-sea.jpg");
      // In the encrypted room the original of 2000 points is drawn even in the chat; in the plain
      // one the server's thumbnail of 800 is enough.
      for (const copy of [0, 1]) await expectDrawn(shown.nth(copy).locator("img"), encrypted ? 2000 : 800);
      await expect(shown.last()).toHaveCSS("height", "210px");
      expect(askedFor(front, mediaId)).toEqual([encrypted ? "download" : "thumbnail"]);

      await shown.last().click();
      const whole = page.getByTestId("viewer-image");
      await expectDrawn(whole, 2000);
      await whole.dblclick();
      // The first number of the matrix is the horizontal scale, so the double click has enlarged
      // the picture 2.5 times.
      await expect(whole).toHaveCSS("transform", /^matrix\(2.5,/);
      await expectAccessible(page);
      await page.getByTestId("button-close-viewer").click();
      await expect(shown.last()).toBeFocused();

      // From here on media requests are dropped, so what is drawn after the reload can only come
      // from the device.
      fault(({ path }) => (path.includes("/media/") ? "drop" : undefined));
      await page.reload();
      await expectDrawn(shown.last().locator("img"), encrypted ? 2000 : 800);
      // The plain room's "download" stems from opening the viewer, which needed the original; the
      // reload has added nothing to either list.
      expect(askedFor(front, mediaId)).toEqual(encrypted ? ["download"] : ["thumbnail", "download"]);
    });

    test("a sent picture and video show from here, and a video from elsewhere plays", async ({ chat, front }) => {
      const { page, bo, roomId } = chat;
      const video = await makeVideo(page, "mine.webm");
      await attach(page, await makePicture(page, "mine.jpg", 400, 300), video);
      await page.getByTestId("button-send").click();
      await expect(page.getByTestId("image-pending-mine.jpg")).toBeVisible();
      // The handle keeps the array alive in the page, where the observer goes on filling it until
      // jsonValue reads it. It has to be watching before the sent picture takes the pending one's
      // place, or a short gap between the two would go unseen.
      const blinks = await page.evaluateHandle(() => {
        const seen: (string | null)[] = [];
        const look = () =>
          seen.push(...Array.from(document.querySelectorAll(".photo.absent"), (one) => one.textContent));
        new MutationObserver(look).observe(document, { childList: true, subtree: true });
        return seen;
      });
      await expectDrawn(page.getByTestId("image-mine.jpg").locator("img"), 400);
      expect(await blinks.jsonValue()).toEqual([]);
      // The reload would cut off an upload still under way, so the video must have reached the
      // peer first.
      await bo.waitFor(roomId, "mine.webm");
      await page.reload();
      await expectDrawn(page.getByTestId("video-mine.webm").locator("img"), 320);

      // The 65,000 milliseconds are what the label "1:05" is made from; the film itself is far
      // shorter, so the label comes from the message and needs no download.
      const { mediaId } = await post(bo, roomId, "m.video", { ...video, name: "his.webm" }, { duration: 65_000 });
      await expect(page.getByTestId("video-his.webm")).toHaveText("1:05");
      expect(askedFor(front, mediaId)).toEqual([]);
      await page.getByTestId("video-his.webm").click();
      // Encrypted bytes have to be decrypted into a blob before they can play, while a plain video
      // plays straight from the server's address.
      await expectPlaying(page, encrypted ? /^blob:/ : /^http.*\/media\/download\//);
      // And once more: the saving can have been cancelled, or the file deleted.
      for (const _time of [1, 2]) {
        const saving = page.waitForEvent("download");
        await page.getByTestId("button-download-viewer").click();
        expect((await saving).suggestedFilename()).toBe("his.webm");
        await expect(page.getByTestId("button-download-viewer")).toHaveAttribute("data-file-state", "saved");
      }
      // Playing and saving twice have together cost a single request.
      expect(askedFor(front, mediaId)).toEqual(["download"]);
    });
  });
}

test("an iPhone streams through its native side, and downloads when that stream fails", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann", { bridge: "ios" }), peer("bo")]);
  const { page, bridge } = ann;
  const roomId = await room([ann, bo], { name: "Harbour", encrypted: false });
  const { mediaId } = await post(bo, roomId, "m.video", await makeVideo(page, "clip.webm"));
  // The answer is an address that cannot be played, so the video must fall back to a downloaded
  // blob.
  bridge.answer("MediaStream.prepare", () => ({ url: "data:video/webm,broken" }));
  await page.getByTestId(`room-${roomId}`).tap();
  await page.getByTestId("video-clip.webm").tap();
  await expectPlaying(page, /^blob:/);
  // One entry means that the native stream is not tried again after it failed.
  expect(bridge.calls("MediaStream.prepare")).toEqual([
    { url: expect.stringContaining(mediaId), token: expect.any(String) },
  ]);
});
