import { readMediaContent } from "../../../model/files/readMediaContent.ts";
import { SOME_MESSAGE } from "../../../model/goals/buildGoalContent.ts";
import { bodyWithoutFallback } from "../../../model/messages/content/replyFallback.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { attachmentKindOf } from "../messages/attachmentKind.ts";

/** What a message is called where it is saved. English for everyone: it goes into the room. */
export function savedMessageLabel({ content, editedContent }: TimelineEvent): string {
  const name = attachmentKindOf(content) && readMediaContent(content).body;
  const [firstLine] = bodyWithoutFallback(content, editedContent?.body).split("\n", 1);
  return name || firstLine || SOME_MESSAGE;
}
