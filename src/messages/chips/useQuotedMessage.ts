import type { MatrixEvent } from "matrix-js-sdk";
import { contentWithRelation } from "../../model/messages/content/eventContent.ts";
import { getMessagePreviewText } from "../../model/messages/content/getMessagePreviewText.ts";
import { otherExcerptOfHtml } from "../../model/messages/content/otherWordsOfHtml.ts";
import { otherWordsOf } from "../../model/messages/content/shownText.ts";
import { toTimelineEvent } from "../../model/messages/content/toTimelineEvent.ts";
import { type MessageNow, useMessage } from "../../model/messages/followMessage.ts";
import { translate } from "../../text/translate.ts";

/** A message as another one shows it. */
interface Quote {
  event: MatrixEvent;
  sender: string;
  text: string;
}

/** Each change makes a new one, and many replies can quote the same. */
const quotes = new WeakMap<MessageNow, Quote>();

/** The message around it reads well enough without one that can't be had. */
export function useQuotedMessage(roomId: string, eventId: string): Quote | undefined {
  const message = useMessage(roomId, eventId);
  if (!message?.event) return undefined;
  const { event } = message;
  const quote = quotes.get(message) ?? { event, sender: event.getSender() ?? "", text: textOf(message, roomId) };
  quotes.set(message, quote);
  return quote;
}

function textOf({ state, event }: MessageNow, roomId: string): string {
  if (state === "deleted") return translate("widgets.message.deleted");
  if (state === "unreadable") return translate("widgets.message.waiting");
  if (!event) return "";
  const read = otherWordsOf(toTimelineEvent(event, roomId), otherExcerptOfHtml);
  return read ?? getMessagePreviewText(contentWithRelation(event));
}
