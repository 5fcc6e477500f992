import { mediaKindOf } from "../../../model/files/mediaKind.ts";
import { shownFileName } from "../../../model/files/shownFileName.ts";
import { SOME_MESSAGE } from "../../../model/goals/buildGoalContent.ts";
import { readContent } from "../../../model/messages/content/readContent.ts";
import { bodyWithoutFallback } from "../../../model/messages/content/replyFallback.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";

/** What a message is called where it is saved. English for everyone: it goes into the room. */
export function savedMessageLabel({ content, editedContent }: TimelineEvent): string {
  const text = bodyWithoutFallback(content, editedContent?.body);
  const name = mediaKindOf(content) && shownFileName(readContent(content).filename || text);
  const [firstLine] = text.split("\n", 1);
  return name || firstLine || SOME_MESSAGE;
}
