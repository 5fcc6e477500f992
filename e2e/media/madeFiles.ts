/*
 * Makes pictures and videos inside the browser page, sends them through a peer, and waits until a
 * page really shows or plays them. The bytes come back to Node as a MadeFile, which either goes to
 * post or is attached in the page itself. The two expecting functions poll the media elements' own
 * state, because an element in the DOM says nothing about whether its data was decoded.
 */
import { expect, type Locator, type Page } from "@playwright/test";
import type { Peer } from "../harness/peer.ts";

export interface MadeFile {
  name: string;
  mimeType: string;
  buffer: Buffer;
}

/** A JPEG of an evening sky. */
export async function makePicture(page: Page, name: string, width: number, height: number): Promise<MadeFile> {
  const dataUrl = await page.evaluate(
    (size) => {
      const canvas = Object.assign(document.createElement("canvas"), size);
      const pen = canvas.getContext("2d")!;
      const sky = pen.createLinearGradient(0, 0, 0, size.height);
      sky.addColorStop(0, "peachpuff");
      sky.addColorStop(1, "teal");
      pen.fillStyle = sky;
      pen.fillRect(0, 0, size.width, size.height);
      return canvas.toDataURL("image/jpeg");
    },
    { width, height },
  );
  // The slice still begins with the comma, which Node's base64 decoder skips.
  return { name, mimeType: "image/jpeg", buffer: Buffer.from(dataUrl.slice(dataUrl.indexOf(",")), "base64") };
}

/** A WebM of 320 × 180 and a good second, filmed off a canvas. */
export async function makeVideo(page: Page, name: string): Promise<MadeFile> {
  const bytes = await page.evaluate(async () => {
    const canvas = Object.assign(document.createElement("canvas"), { width: 320, height: 180 });
    const pen = canvas.getContext("2d")!;
    const recorder = new MediaRecorder(canvas.captureStream(), { mimeType: "video/webm;codecs=vp8" });
    // Started without a time slice, the recorder hands over its data once it is stopped, so the
    // first event carries the whole film. The listener is in place before that can happen.
    const filmed = new Promise<Blob>((resolve) =>
      recorder.addEventListener("dataavailable", ({ data }) => resolve(data)),
    );
    recorder.start();
    for (let frame = 0; frame < 30; frame += 1) {
      pen.fillStyle = `hsl(${frame * 4} 60% 60%)`;
      pen.fillRect(0, 0, 320, 180);
      // The pauses give the film its length: 30 frames of 50 ms make about 1.5 seconds.
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
    recorder.stop();
    // Only serialisable values get out of the page, so the bytes travel as a plain array of
    // numbers.
    return [...new Uint8Array(await (await filmed).arrayBuffer())];
  });
  return { name, mimeType: "video/webm", buffer: Buffer.from(bytes) };
}

/** Sends a file as another client would. Gives the message's content and the file's media ID. */
export async function post(
  sender: Peer,
  roomId: string,
  msgtype: string,
  { name, mimeType, buffer }: MadeFile,
  info = {},
) {
  const source = await sender.upload(roomId, buffer, mimeType);
  // Entries of info come after the type and size and so can replace them; source adds where the
  // file lies.
  const content = { msgtype, body: name, info: { mimetype: mimeType, size: buffer.length, ...info }, ...source };
  await sender.send(roomId, content);
  return { content, mediaId: (source.file?.url ?? source.url ?? "").replace(/.*\//, "") };
}

/**
 * The natural width is 0 until the picture is decoded, and afterwards tells a thumbnail from the
 * original.
 */
export async function expectDrawn(picture: Locator, width: number): Promise<void> {
  await expect.poll(() => picture.evaluate((element: HTMLImageElement) => element.naturalWidth)).toBe(width);
}

export async function expectPlaying(page: Page, from: RegExp): Promise<void> {
  const video = page.getByTestId("viewer-video");
  await expect(video).toHaveAttribute("src", from);
  await expect.poll(() => video.evaluate((element: HTMLVideoElement) => element.currentTime)).toBeGreaterThan(0);
}
