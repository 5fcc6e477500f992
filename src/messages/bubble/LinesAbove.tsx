import { AtSign, Forward } from "lucide-react";
import { FORWARDED_CONTENT_KEY } from "../../model/messages/content/eventContent.ts";
import { readContent } from "../../model/messages/content/readContent.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { translate } from "../../text/translate.ts";
import { ReplyPreview } from "../chips/ReplyPreview.tsx";
import { ProgressMark } from "./ProgressMark.tsx";

interface LinesAboveProps {
  row: TimelineEvent;
  inThread: boolean;
  mentionsMe: boolean;
  /** When the progress that it reports was last updated. */
  progressAt?: number;
}

/** What a message answers, whom it is for and where it comes from. */
export function LinesAbove({ row, inThread, mentionsMe, progressAt }: LinesAboveProps) {
  const { roomId } = row;
  const content = readContent(row.content);
  const relation = content["m.relates_to"];
  // In a thread every reply points at the one before it, for clients that know no threads.
  const quotedId = !inThread || relation?.is_falling_back === false ? relation?.["m.in_reply_to"]?.event_id : undefined;
  return (
    <>
      {quotedId && <ReplyPreview key={quotedId} replyToEventId={quotedId} roomId={roomId} inThread={inThread} />}
      {mentionsMe && (
        <p className="bubble-line">
          <AtSign className="icon s12" aria-hidden />
          {translate("widgets.message.mentionsYou")}
        </p>
      )}
      {progressAt !== undefined && <ProgressMark key={progressAt} updatedAt={progressAt} />}
      {Boolean(content[FORWARDED_CONTENT_KEY]) && (
        <p className="bubble-line quiet">
          <Forward className="icon s12" aria-hidden />
          {translate("widgets.message.forwarded")}
        </p>
      )}
    </>
  );
}
