import { shareTextNatively } from "../../app/native/shareTextNatively.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { shortUserId } from "../../model/people/shortUserId.ts";
import { translate } from "../../text/translate.ts";

/** Offers a user ID, or a link to somebody, in the share sheet; copies it where there is none. Fails if that does. */
export async function shareUserId(
  userId: string,
  title = translate("settings.profile.shareTitle"),
): Promise<"shared" | "cancelled" | "copied"> {
  const handle = userId.startsWith("@") ? shortUserId(userId) : userId;
  const text = translate("settings.profile.shareText", { handle });
  if (await shareTextNatively(text, title).catch(() => false)) return "shared";
  try {
    if (navigator.share) return await navigator.share({ text }).then(() => "shared" as const);
  } catch (error) {
    if (isRecord(error) && error.name === "AbortError") return "cancelled";
  }
  await navigator.clipboard.writeText(handle);
  return "copied";
}
