/*
 * Measures a picture or video before it is sent, and for a video makes a poster frame too. Other
 * types give an empty result.
 */
import { inertBlob } from "../../app/media/cache/inertBlob.ts";
import { measurePicture } from "../../app/media/measurePicture.ts";
import { loadOptional } from "../../app/waiting/loadOptional.ts";
import type { VideoPoster } from "./video/makeVideoPoster.ts";

export interface Measurements {
  dimensions?: { w: number; h: number };
  poster?: VideoPoster;
}

/** Never fails: what can't be measured is sent without. */
export async function measureAttachment(file: File): Promise<Measurements> {
  try {
    if (file.type.startsWith("video/")) {
      const { makeVideoPoster } = await loadOptional(() => import("./video/makeVideoPoster.ts"));
      const poster = await makeVideoPoster(file);
      return poster ? { dimensions: { w: poster.w, h: poster.h }, poster } : {};
    }
    if (file.type.startsWith("image/")) return { dimensions: await measureFile(file) };
  } catch (error) {
    // `uploadAttachment` awaits this result, so an error let through here would stop the file from
    // being sent.
    console.warn("[sendAttachment] Couldn't measure the file:", error);
  }
  return {};
}

async function measureFile(file: File) {
  const url = URL.createObjectURL(inertBlob(file));
  try {
    // Without this `await`, `finally` would revoke the URL before the picture has been read.
    return await measurePicture(url);
  } finally {
    URL.revokeObjectURL(url);
  }
}
