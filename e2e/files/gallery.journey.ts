/*
 * Follows a chat's files from the files tab into the lightbox and the file viewer. The first test
 * puts a file behind many messages and breaks the loading of older ones, to see what the tab says
 * meanwhile and that it recovers. The second runs as the Android app, where back comes through the
 * bridge, and goes from the empty tab through swiping, zooming and opening to closing it all
 * again. Its gestures are made by drag, as raw touch events, because Playwright's own touchscreen
 * can only tap.
 */
import type { Page } from "@playwright/test";
import { expectAccessible } from "../harness/accessible.ts";
import { expect, test } from "../harness/journey.ts";
import { expectDrawn, makePicture, makeVideo, post } from "../media/madeFiles.ts";
import { bury } from "../threads/threadPane.ts";
import { openFilesTab } from "./steps.ts";

/** Fingers, each from its place to the side by so much. */
async function drag(page: Page, ...fingers: [x: number, by: number][]): Promise<void> {
  const input = await page.context().newCDPSession(page);
  for (let step = 0; step <= 4; step += 1) {
    // The first step puts the fingers down and four more move them, so [300, -120] goes through
    // 300, 270, 240, 210 and 180.
    const touchPoints = fingers.map(([x, by], id) => ({ id, x: x + (by * step) / 4, y: 420 }));
    await input.send("Input.dispatchTouchEvent", { type: step ? "touchMove" : "touchStart", touchPoints });
  }
  await input.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
}

test("the files of a chat are looked for until there are some", async ({ account, person, peer, room }) => {
  const bo = await peer("bo");
  const roomId = await room([bo, account], { name: "Harbour", encrypted: false });
  await post(bo, roomId, "m.file", { name: "tides.txt", mimeType: "text/plain", buffer: Buffer.from("Low at noon") });
  await bury(bo, roomId);
  const { page } = await person(account);
  await page.getByTestId(`room-${roomId}`).click();
  // The chat has loaded before requests are cut off below, so that the failure hits the search for
  // files and not the opening of the room.
  await expect(page.getByTestId("conversation")).toContainText("Chatter 119");
  await page.route(/\/rooms\/.*\/(messages|context)\b/, (route) => route.abort());
  await openFilesTab(page);
  const files = page.getByTestId("files-tab-content");
  await expect(files.getByRole("alert")).toHaveText("Older messages can’t be loaded now. Check your connection.");
  // A search that failed must not pass for one that found nothing.
  await expect(files).not.toContainText("No files");
  await page.unrouteAll();
  // Nothing is clicked in between, so the tab has to try again by itself.
  await expect(files).toContainText("tides.txt");
  await expect(files.getByRole("alert")).toBeHidden();
});

test("the phone pages through a chat's pictures, and back closes one thing at a time", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann", { bridge: "android" }), peer("bo")]);
  const { page, bridge } = ann;
  const back = () => bridge.emit("App.backButton", { canGoBack: true });
  const roomId = await room([ann, bo], { name: "Harbour", encrypted: false });
  await page.getByTestId(`room-${roomId}`).tap();
  await openFilesTab(page);
  await expect(page.getByTestId("files-tab-content")).toContainText("No files or media yet");

  const poster = await bo.upload(roomId, (await makePicture(page, "", 320, 180)).buffer, "image/jpeg");
  const video = await post(bo, roomId, "m.video", await makeVideo(page, "clip.webm"), {
    duration: 65_900,
    thumbnail_url: poster.url,
  });
  await post(bo, roomId, "m.image", await makePicture(page, "old.jpg", 800, 600));
  await post(bo, roomId, "m.image", await makePicture(page, "new.jpg", 900, 600));
  await post(bo, roomId, "m.file", { name: "page.html", mimeType: "text/html", buffer: Buffer.from("<p>Hi") });
  const gallery = page.getByTestId("media-gallery-grid");
  // The poster is 320 pixels wide, so this width shows that the tile draws the thumbnail.
  await expectDrawn(gallery.getByRole("button", { name: "Open clip.webm" }).locator("img"), 320);
  // 65,900 milliseconds are 65.9 seconds, and the part of a second is dropped: 1:05, not 1:06.
  await expect(gallery).toContainText("1:05");
  await expect(gallery).toContainText("page.html");
  // The video itself must not be fetched just to show its tile.
  expect(front.requests.filter(({ path }) => path.includes(video.mediaId))).toEqual([]);
  await expectAccessible(page);

  const lightbox = page.getByTestId("media-lightbox");
  const picture = page.getByTestId("lightbox-image");
  await gallery.getByRole("button", { name: "Open new.jpg" }).tap();
  // The newest comes first, and page.html isn't counted: new.jpg, old.jpg, clip.webm.
  await expect(lightbox).toContainText("1 / 3");
  await expectDrawn(picture, 900);
  await expectAccessible(page);
  await drag(page, [300, -120]);
  await expectDrawn(picture, 800);
  // Two fingers move apart from 50 to 210 pixels, which zooms in.
  await drag(page, [170, -80], [220, 80]);
  // The same drag that turned the page above now moves the enlarged picture instead.
  await drag(page, [300, -120]);
  await expect(picture).toHaveAttribute("style", /translate\(-1\d\d/);
  // Gives a page turn the time to show, if the drag had wrongly caused one.
  await page.waitForTimeout(400);
  await expect(lightbox).toContainText("2 / 3");
  await page.keyboard.press("ArrowRight");
  // The video plays from an http address, not from a blob that would have to be loaded whole
  // first.
  await expect(page.getByTestId("lightbox-video")).toHaveAttribute("src", new RegExp(`^http.*${video.mediaId}`));
  await expect(page.getByTestId("button-next-media")).toBeDisabled();
  await back();
  await expect(lightbox).toBeHidden();

  await gallery.getByText("page.html").tap();
  await expect(page.getByTestId("conversation")).toBeHidden();
  await expect(page.getByTestId("button-file-viewer-wide")).toBeHidden();
  await page.getByTestId("button-file-viewer-browser").tap();
  // The bridge gets the content as base64, which is what btoa makes of it.
  await expect.poll(() => bridge.calls("Downloads.save")).toMatchObject([{ data: btoa("<p>Hi"), browser: true }]);
  await page.getByTestId("button-file-viewer-browser").tap();
  await expect.poll(() => bridge.calls("Downloads.open")).toMatchObject([{ browser: true }]);
  // The first back leaves the viewer for the gallery, and the second leaves the gallery for the
  // chat.
  await back();
  await expect(gallery).toBeVisible();
  await back();
  await expect(gallery).toBeHidden();
  await expect(page.getByTestId("chat-title")).toBeVisible();
});
