/*
 * Builds PNG files by hand that are tiny to send and enormous to decode, and posts one in each
 * place where the app might draw it: as a picture, a video's poster, an image within a text, an
 * attachment and an entry of the files tab. A second picture of about 50 million points must still
 * be drawn, so a limit has to lie between the two sizes.
 */
import { crc32, deflateSync } from "node:zlib";
import { expect } from "../harness/journey.ts";
import { openFilesTab } from "../files/steps.ts";
import { uploadFile } from "../harness/peerFiles.ts";
import { attach, row, test, write } from "../sending/chatOfTwo.ts";
import { expectDrawn, type MadeFile, post } from "./madeFiles.ts";

/**
 * Big-endian, as PNG wants its numbers: 12,000 becomes 0, 0, 46, 224.
 */
const inFour = (value: number) => [24, 16, 8, 0].map((shift) => (value >>> shift) & 255);

/**
 * The length counts the data alone, whereas the checksum covers the type as well; a decoder
 * rejects the chunk if either is off.
 */
function chunk(type: string, data: Uint8Array): Buffer {
  const inside = Buffer.concat([Buffer.from(type), data]);
  return Buffer.concat([Buffer.from(inFour(data.length)), inside, Buffer.from(inFour(crc32(inside)))]);
}

/** All black, with one bit for each point: 144 million of them take 17 kB. */
function blackPng(name: string, width: number, height: number): MadeFile {
  // After the two sizes come a depth of one bit and greyscale, then the default compression,
  // filter and no interlacing.
  const head = Buffer.from([...inFour(width), ...inFour(height), 1, 0, 0, 0, 0]);
  // Each row starts with a filter byte: 12,000 points take 1 + 1,500 bytes, so all rows make
  // 18,012,000 zeros, which deflate shrinks to almost nothing.
  const points = deflateSync(Buffer.alloc((1 + Math.ceil(width / 8)) * height), { level: 9 });
  const parts = [chunk("IHDR", head), chunk("IDAT", points), chunk("IEND", Buffer.alloc(0))];
  return { name, mimeType: "image/png", buffer: Buffer.concat([Buffer.from("\x89PNG\r\n\x1A\n", "latin1"), ...parts]) };
}

test("a small file that unfolds to gigabytes is drawn nowhere, and a phone's largest photo is", async ({ chat }) => {
  const { page, bo, roomId } = chat;
  // At the usual four bytes a point, these 144 million would fill 576 MB once decoded.
  const bomb = blackPng("bomb.png", 12_000, 12_000);
  const { content } = await post(bo, roomId, "m.image", bomb);
  const poster = { thumbnail_file: content.file, thumbnail_info: { mimetype: "image/png" } };
  await post(
    bo,
    roomId,
    "m.video",
    { name: "clip.webm", mimeType: "video/webm", buffer: Buffer.from("no film") },
    poster,
  );
  const inText = (await uploadFile(bo.client.baseUrl, bo.accessToken, bomb.buffer, "image/png", false)).url;
  await bo.say(roomId, "See", {
    format: "org.matrix.custom.html",
    formatted_body: `See <img src="${inText}" alt="the plan"> there`,
  });
  await post(bo, roomId, "m.image", blackPng("photo.png", 8160, 6120));

  // The picture is shown as a file card instead, so it can still be had.
  await expect(page.getByTestId("file-bomb.png")).toBeVisible();
  await expectDrawn(page.getByTestId("image-photo.png").locator("img"), 8160);
  await expect(page.getByTestId("video-clip.webm").locator("img")).toHaveCount(0);
  await expect(row(page, "See")).toContainText("there");
  await expectDrawn(row(page, "See").locator(".message-with-mentions img"), 0);

  await attach(page, { ...bomb, name: "mine.png" });
  await expect(page.getByTestId("waiting-attachment")).toContainText("mine.png");
  await page.getByTestId("button-remove-attachment").click();
  // A text sent after the attachment was removed shows that the page and its composer still work.
  await write(page, "Still here");
  await bo.waitFor(roomId, "Still here");

  await openFilesTab(page);
  await page.getByRole("button", { name: "Open bomb.png" }).click();
  await expect(page.getByRole("alert")).toBeVisible();
  await expect(page.getByTestId("button-download-media")).toBeVisible();
  await page.getByTestId("button-close-lightbox").click();
});
