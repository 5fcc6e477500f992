import { SOME_MESSAGE } from "../../../model/goals/buildGoalContent.ts";
import { readContent } from "../../../model/messages/content/readContent.ts";
import { bodyWithoutFallback } from "../../../model/messages/content/replyFallback.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";

/** What a message is called where it is saved. English for everyone: it goes into the room. */
export function savedMessageLabel({ content, editedContent }: TimelineEvent): string {
  const { filename } = readContent(content);
  const [firstLine] = bodyWithoutFallback(content, editedContent?.body).split("\n", 1);
  return filename || firstLine || SOME_MESSAGE;
}
