import { type AvatarFraming, framedSquare } from "./framing.ts";

const AVATAR_OUTPUT_PX = 512;
const JPEG_QUALITY = 0.9;

/** The framed part of a photo as a small JPEG; nothing when the browser can't make one. */
export async function cutAvatar(image: HTMLImageElement, framing: AvatarFraming): Promise<Blob | null> {
  const canvas = Object.assign(document.createElement("canvas"), { width: AVATAR_OUTPUT_PX, height: AVATAR_OUTPUT_PX });
  const pen = canvas.getContext("2d");
  if (!pen) return null;
  const { left, top, side } = framedSquare(framing, { width: image.naturalWidth, height: image.naturalHeight });
  // What is transparent would turn black in a JPEG.
  pen.fillStyle = "#ffffff";
  pen.fillRect(0, 0, AVATAR_OUTPUT_PX, AVATAR_OUTPUT_PX);
  pen.imageSmoothingQuality = "high";
  pen.drawImage(image, left, top, side, side, 0, 0, AVATAR_OUTPUT_PX, AVATAR_OUTPUT_PX);
  return await new Promise((resolve) => canvas.toBlob(resolve, "image/jpeg", JPEG_QUALITY));
}
