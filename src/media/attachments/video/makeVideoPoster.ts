/*
 * Draws a JPEG poster from a video by seeking a detached player to a few moments and copying
 * frames onto a canvas. One deadline covers loading and all seeks, and the search ends at the
 * first frame that is bright enough. The player and its object URL are released however this ends,
 * and a failure gives undefined.
 */
import { inertBlob } from "../../../app/media/cache/inertBlob.ts";
import { freePlayer } from "../../../app/media/freePlayer.ts";
import { pause } from "../../../app/waiting/pause.ts";

const POSTER_MAX_SIDE_PX = 640;
const POSTER_BUDGET_MS = 8000;
const POSTER_MIN_LUMA = 12;
const FRAME_WAIT_MS = 400;
const LUMA_SIDE_PX = 16;

export interface VideoPoster {
  /** A JPEG. */
  blob: Blob;
  /** Of the video. */
  w: number;
  h: number;
  /** Of the poster. */
  thumbW: number;
  thumbH: number;
  durationMs?: number;
}

/** An early frame that isn't black, with the video's measurements; nothing when none can be drawn in time. */
export async function makeVideoPoster(blob: Blob): Promise<VideoPoster | undefined> {
  const url = URL.createObjectURL(inertBlob(blob));
  const video = Object.assign(document.createElement("video"), { muted: true, playsInline: true, preload: "auto" });
  try {
    video.src = url;
    return await drawPoster(video, Date.now() + POSTER_BUDGET_MS);
  } catch {
    return undefined;
  } finally {
    freePlayer(video);
    URL.revokeObjectURL(url);
  }
}

/** The moments at which to look, in seconds. */
function posterTimes(duration = 3): number[] {
  // Keeps every moment short of the end. For a video of 1 second, `last` is 0.95, so 1 and 2 both
  // become 0.95 and the set leaves 0.1, 0.95, 0.25 and 0.5, tried in that order.
  const last = Math.max(0, duration - 0.05);
  return [...new Set([0.1, 1, 2, duration * 0.25, duration * 0.5].map((time) => Math.min(time, last)))];
}

async function drawPoster(video: HTMLVideoElement, deadline: number): Promise<VideoPoster | undefined> {
  if (!(await waitForMediaEvent(video, "loadeddata", deadline))) return undefined;
  const { videoWidth: w, videoHeight: h } = video;
  // Some videos report an infinite duration. `posterTimes` then assumes 3 seconds, and the result
  // carries no duration.
  const duration = Number.isFinite(video.duration) ? video.duration : undefined;
  // A video of 1920 by 1080 is drawn at 640 by 360; a smaller one is never enlarged.
  const scale = Math.min(1, POSTER_MAX_SIDE_PX / Math.max(w, h));
  const context = w > 0 && h > 0 ? newCanvas(Math.round(w * scale), Math.round(h * scale)) : null;
  if (!context) return undefined;

  const { canvas } = context;
  let drawn = false;
  for (const time of posterTimes(duration)) {
    if (Date.now() > deadline) break;
    // Asked for before the seek: the frame can be presented before "seeked" is told.
    const frame = nextFrame(video);
    if (Math.abs(video.currentTime - time) > 0.01) {
      video.currentTime = time;
      // A seek that fails or runs late ends the search, but a frame drawn earlier is still used.
      if (!(await waitForMediaEvent(video, "seeked", deadline))) break;
    }
    // The pause is what ends this wait where the browser can't announce frames, or no new one
    // comes.
    await Promise.race([frame, pause(FRAME_WAIT_MS)]);
    context.drawImage(video, 0, 0, canvas.width, canvas.height);
    drawn = true;
    // A dark frame stays on the canvas until the next one covers it, so if all are dark, the last
    // one drawn becomes the poster.
    if (meanLuma(canvas) > POSTER_MIN_LUMA) break;
  }
  const blob = drawn && (await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/jpeg", 0.8)));
  if (!blob) return undefined;
  return {
    blob,
    w,
    h,
    thumbW: canvas.width,
    thumbH: canvas.height,
    durationMs: duration && Math.round(duration * 1000),
  };
}

const newCanvas = (width: number, height: number) =>
  Object.assign(document.createElement("canvas"), { width, height }).getContext("2d");

/** False at once for a video that can't be decoded: the room's later messages wait for this. */
function waitForMediaEvent(video: HTMLVideoElement, name: string, deadline: number): Promise<boolean> {
  // Only the first of the three outcomes counts. Once the deadline has passed, the timer's delay
  // is negative and it fires as soon as it can.
  return new Promise((resolve) => {
    video.addEventListener(name, () => resolve(true), { once: true });
    video.addEventListener("error", () => resolve(false), { once: true });
    setTimeout(resolve, deadline - Date.now(), false);
  });
}

const nextFrame = (video: HTMLVideoElement) => new Promise((resolve) => video.requestVideoFrameCallback?.(resolve));

function meanLuma(canvas: HTMLCanvasElement): number {
  const small = newCanvas(LUMA_SIDE_PX, LUMA_SIDE_PX);
  // Counts as bright, so that the search stops at the frame it has.
  if (!small) return 255;
  small.drawImage(canvas, 0, 0, LUMA_SIDE_PX, LUMA_SIDE_PX);
  const weights = [0.299, 0.587, 0.114, 0];
  const { data } = small.getImageData(0, 0, LUMA_SIDE_PX, LUMA_SIDE_PX);
  // The data holds four bytes per pixel, and the weight of 0 leaves out alpha. A picture in which
  // red, green and blue are all 10 gives 10, which is still too dark.
  return data.reduce((sum, value, index) => sum + value * (weights[index % 4] ?? 0), 0) / LUMA_SIDE_PX ** 2;
}
