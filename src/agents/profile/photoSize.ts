import { translate } from "../../text/translate.ts";

const MEGABYTE = 1024 * 1024;
const PHOTO_MAX_BYTES = 10 * MEGABYTE;

/** Says why a photo can't be taken; nothing when it can. */
export function photoTooLargeError({ size }: Pick<File, "size">): string | undefined {
  if (size <= PHOTO_MAX_BYTES) return undefined;
  return translate("agents.fields.photoTooLarge", { size: (size / MEGABYTE).toFixed(1) });
}
