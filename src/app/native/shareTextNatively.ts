import { isAndroid } from "../platform.ts";
import { TextShare } from "./plugins.ts";

/** Opens Android's share sheet. False: not on this platform, share in another way. */
export async function shareTextNatively(text: string, title: string): Promise<boolean> {
  if (!isAndroid()) return false;
  await TextShare.share({ text, title });
  return true;
}
