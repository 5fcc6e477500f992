import { getClient } from "../../app/client/clientState.ts";
import { bodyWithoutFallback } from "../../model/messages/content/replyFallback.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { appendToDraft } from "../composer/text/appendToDraft.ts";
import { listKeyOf, ownMessages } from "./own/ownMessages.ts";
import { dropOwnMessage } from "./own/withdrawOwnMessage.ts";

/** The Edit button of a text that the server will never take as it is: its words go back into the box. */
export function takeTextBack({ eventId, sender }: TimelineEvent): void {
  const client = getClient();
  const message = ownMessages.get(eventId);
  if (!client || !message) return;
  appendToDraft(sender, listKeyOf(message), bodyWithoutFallback(message.row.content), { focus: true });
  dropOwnMessage(client, message);
}
