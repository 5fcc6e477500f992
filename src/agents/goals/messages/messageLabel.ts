import { cutText } from "../../../app/values/cutText.ts";
import { plainPreview } from "../../../model/messages/content/getMessagePreviewText.ts";
import { translate } from "../../../text/translate.ts";
import type { ReferencedMessage } from "./referencedMessage.ts";

const CHIP_MAX_CHARS = 48;

/** The first line of a text that says something, without its Markdown marks. */
export function firstLineOf(text: string): string {
  return (
    plainPreview(text)
      .split("\n")
      .find((line) => line.trim())
      ?.trim() ?? ""
  );
}

/** What a chip calls its message. */
export function noteChipLabel(message: ReferencedMessage | undefined): string {
  if (message?.missing === "deleted") return translate("goals.notes.deleted");
  const label =
    message && !message.missing ? (message.file?.body ?? cutText(firstLineOf(message.body), CHIP_MAX_CHARS)) : "";
  return label || translate("goals.notes.aMessage");
}
