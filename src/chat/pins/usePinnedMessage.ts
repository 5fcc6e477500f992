/*
 * Turns a followed message into the sender, time and preview text that the pin views show. The
 * work is memoised on the message, so the result keeps its identity until the message changes.
 */
import { useMemo } from "react";
import { contentWithRelation } from "../../model/messages/content/eventContent.ts";
import { getMessagePreviewText } from "../../model/messages/content/getMessagePreviewText.ts";
import { useMessage } from "../../model/messages/followMessage.ts";
import { translate } from "../../text/translate.ts";

export interface PinnedMessage {
  sender: string;
  timestamp: number;
  text: string;
}

/** What a pinned message says now. Nothing for one that can't be had. */
export function usePinnedMessage(roomId: string, eventId: string): PinnedMessage | undefined {
  const message = useMessage(roomId, eventId);
  return useMemo(() => {
    // A message without its event counts as not to be had, and callers show their fallback words.
    if (!message?.event) return undefined;
    const { state, event } = message;
    // The state decides about deletion before the content is looked at.
    const text =
      state === "deleted"
        ? translate("widgets.pinned.deleted")
        : getMessagePreviewText(contentWithRelation(event), translate("widgets.pinned.attachment"));
    return { sender: event.getSender() ?? "", timestamp: event.getTs(), text };
  }, [message]);
}
