/*
 * Turns the followed state of a message into the few fields that a goal shows of it. The hook is
 * for components, while describeMessage does the same work for callers outside React.
 */
import { useMemo } from "react";
import { isDate } from "../../../app/values/isDate.ts";
import { mediaKindOf } from "../../../model/files/mediaKind.ts";
import { type MediaContent, readMediaContent } from "../../../model/files/readMediaContent.ts";
import { readContent } from "../../../model/messages/content/readContent.ts";
import { bodyWithoutFallback } from "../../../model/messages/content/replyFallback.ts";
import { type MessageNow, useMessage } from "../../../model/messages/followMessage.ts";

/** What a goal shows of a message that it speaks of. */
export interface ReferencedMessage {
  /**
   * Empty when the event or its sender is unknown.
   */
  sender: string;
  /**
   * 0 when there is no valid time.
   */
  ts: number;
  body: string;
  /** Under its own name. */
  file?: MediaContent;
  /** Why there is nothing to show. */
  missing?: Exclude<MessageNow["state"], "readable">;
}

export function useReferencedMessage(roomId: string, eventId: string): ReferencedMessage | undefined {
  const message = useMessage(roomId, eventId);
  // Undefined until useMessage has an answer; after that the same object is returned as long as
  // the message is the same.
  return useMemo(() => message && describeMessage(message), [message]);
}

export function describeMessage({ state, event }: MessageNow): ReferencedMessage {
  const time = event?.getTs();
  const from = { sender: event?.getSender() ?? "", ts: isDate(time) ? time : 0 };
  // The content is read only in the readable state. Otherwise the sender and time are kept, and
  // the state becomes the reason.
  if (state !== "readable") return { ...from, body: "", missing: state };
  const content = readContent(event.getContent());
  return {
    ...from,
    body: bodyWithoutFallback(content),
    ...(mediaKindOf(content) && { file: readMediaContent(content) }),
  };
}
