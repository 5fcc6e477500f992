/*
 * Drives the saving of files on a phone whose native side is a scripted bridge, and reads the
 * recorded calls to see what the app asked of it. One file is taken through a failed download, a
 * retry, a reload and its disappearance from the phone, each step relying on the state the one
 * before left. A picture saved from the viewer then shows how the two ways differ.
 */
import { expect } from "../harness/journey.ts";
import { test } from "../sending/chatOfTwo.ts";
import { makePicture, post } from "./madeFiles.ts";

test("the phone saves a file once, under a plain name, and opens it from then on", async ({
  person,
  peer,
  room,
  fault,
}) => {
  const [ann, bo] = await Promise.all([person("ann", { bridge: "android" }), peer("bo")]);
  const { page, bridge } = ann;
  const roomId = await room([ann, bo], { name: "Harbour" });
  // The name holds path steps and a line break, and its ending contradicts the type. The 14
  // characters of the text are the "14 B" on the cards.
  const file = {
    name: "../../x\n.html",
    mimeType: "video/webm;codecs=vp8,opus",
    buffer: Buffer.from("the very bytes"),
  };
  const { content } = await post(bo, roomId, "m.file", file);
  await bo.send(roomId, content);
  await page.getByTestId(`room-${roomId}`).tap();
  const cards = page.locator(".file");
  await expect(cards).toHaveText([/14 B/, /14 B/]);

  const mend = fault(({ path }) => (path.includes("/media/download/") ? { status: 502 } : undefined));
  await cards.first().tap();
  await expect(cards.first()).toContainText("Couldn't save");
  mend();
  await cards.first().tap();
  // Both messages carry the same content, so saving through one card marks the other too.
  await expect(cards).toHaveText([/Saved/, /Saved/]);
  // Slashes have become underscores and the line break a space, while the type is passed on
  // unchanged.
  const saved = { name: ".._.._x .html", mimeType: file.mimeType, data: file.buffer.toString("base64"), open: true };
  expect(bridge.calls("Downloads.save")).toMatchObject([saved]);
  // The failed try and the good one each raise the count to 1 and bring it back to 0.
  await expect.poll(() => bridge.calls("Downloads.transferring")).toEqual([1, 0, 1, 0].map((count) => ({ count })));

  await page.reload();
  await cards.last().tap();
  await expect.poll(() => bridge.calls("Downloads.open")).toMatchObject([{ uri: `file:///downloads/${saved.name}` }]);
  expect(bridge.calls("Downloads.save")).toHaveLength(1);
  // Once the phone reports the file as gone, a tap must save it again instead of failing.
  bridge.answer("Downloads.open", () => {
    throw Object.assign(new Error("Gone"), { code: "NOT_FOUND" });
  });
  await cards.last().tap();
  await expect.poll(() => bridge.calls("Downloads.save")).toHaveLength(2);

  await post(bo, roomId, "m.image", await makePicture(page, "sea.jpg", 400, 300));
  await page.getByTestId("image-sea.jpg").tap();
  await page.getByTestId("button-download-viewer").tap();
  // This is the third save, and from the viewer the file is not opened afterwards.
  await expect.poll(() => bridge.calls("Downloads.save").at(2)).toMatchObject({ name: "sea.jpg", open: false });
  await bridge.emit("App.backButton", { canGoBack: true });
  await expect(page.getByTestId("media-viewer-overlay")).toBeHidden();
  await expect(page.getByTestId("image-sea.jpg")).toBeVisible();
});
