import { markdownToPlainText } from "../../../app/markup/markdownToPlainText.ts";
import { cutText } from "../../../app/values/cutText.ts";
import { translate } from "../../../text/translate.ts";
import { describeResponse } from "../../cards/describeResponse.ts";
import { textAndFileName } from "./wordsWithFile.ts";

/** Far more than any preview shows. */
export const PREVIEW_SOURCE_CHARS = 5000;

/** The beginning of a message's text, without its Markdown marks. */
export function plainPreview(body: string): string {
  return markdownToPlainText(cutText(body, PREVIEW_SOURCE_CHARS));
}

/** What stands for a message where there is room for one line only. */
export function getMessagePreviewText(content: Readonly<Record<string, unknown>>, fallback = ""): string {
  if (content.msgtype === "m.bad.encrypted") return translate("shared.previews.messageNotLoaded");
  const body = describeResponse(content) ?? textAndFileName(content);
  return body ? plainPreview(body) : fallback;
}
