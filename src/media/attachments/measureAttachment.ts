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
    if (file.type.startsWith("image/")) {
      const bitmap = await createImageBitmap(file);
      const dimensions = { w: bitmap.width, h: bitmap.height };
      bitmap.close();
      return { dimensions };
    }
  } catch (error) {
    console.warn("[sendAttachment] Couldn't measure the file:", error);
  }
  return {};
}
