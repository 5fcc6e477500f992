import { getClient } from "../../app/client/clientState.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { appendToDraft } from "../composer/text/appendToDraft.ts";
import { editableText } from "../composer/text/editableText.ts";
import { listKeyOf, ownMessages } from "./own/ownMessages.ts";
import { dropOwnMessage } from "./own/withdrawOwnMessage.ts";

/** The Edit button of a text that the server will never take as it is: its words go back into the box. */
export function takeTextBack({ eventId, sender }: TimelineEvent): void {
  const client = getClient();
  const message = ownMessages.get(eventId);
  if (!client || !message) return;
  const { text, ...marks } = editableText(message.row);
  appendToDraft(sender, listKeyOf(message), text, { ...marks, focus: true });
  dropOwnMessage(client, message);
}
