/*
 * Draws the small line under a message, with its pin, time, edit mark and send status, and the
 * line that explains a failed send. For the latter, the flags on the row are turned into a reason
 * and, where possible, a button, with the cases that trying again can't mend checked first.
 */
import { CircleExclamationPoint, Pin } from "lucide-react";
import { formatRowTime } from "../../app/values/formatRowTime.ts";
import { formatMessageTime } from "../../app/values/timeText.ts";
import { retryFailedSend } from "../../media/sending/retryFailedSend.ts";
import { takeTextBack } from "../../media/sending/takeTextBack.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { translate } from "../../text/translate.ts";
import type { MessageHandlers } from "./bubbleProps.ts";
import { RowStatus } from "./MessageStatusIcon.tsx";

interface MetaLineProps {
  row: TimelineEvent;
  own: boolean;
  isPinned: boolean;
  isEdited: boolean;
  /** A progress report is edited all the time: it shows when, in place of saying so. */
  progressAt?: number;
  /** A card shows the time in its head. */
  isCard?: boolean;
}

export function MetaLine({ row, own, isPinned, isEdited, progressAt, isCard = false }: MetaLineProps) {
  // An edit that hasn't been sent is named as such. The mark shows only on edited messages that
  // aren't progress reports.
  const editMark = row.editedContent?.unsent ? "widgets.message.editNotSent" : "widgets.message.edited";
  return (
    <p className="meta">
      {isPinned && <Pin className="icon s12" role="img" aria-label={translate("widgets.message.pinned")} />}
      {!isCard && (progressAt === undefined ? formatMessageTime(row.timestamp) : formatRowTime(progressAt))}
      {isEdited && progressAt === undefined && <span>{translate(editMark)}</span>}
      {own && <RowStatus row={row} />}
    </p>
  );
}

export function FailureLine({ row, handlers }: { row: TimelineEvent; handlers: MessageHandlers }) {
  // `act` can be undefined, and then the reason stands without a button.
  const { reason, label, testId, act } = wayOutOf(row, handlers);
  return (
    <p className="failure">
      <CircleExclamationPoint className="icon s14" aria-hidden />
      <span>{translate(`widgets.message.${reason}`)}</span>
      {act && (
        <button type="button" onClick={act} data-testid={testId}>
          {translate(`widgets.message.${label}`)}
        </button>
      )}
    </p>
  );
}

/** Trying again is offered only where it can help. */
function wayOutOf(row: TimelineEvent, { onDelete, onReply }: MessageHandlers) {
  // Any other type of message that is too large falls through to removal below, as does a text
  // where replying isn't offered.
  const isText = row.content.msgtype === "m.text";
  // The words go back into the box, where there is one.
  if (row.tooLarge && isText && onReply) {
    return { reason: "tooLarge", label: "edit", testId: "button-edit-unsent", act: () => takeTextBack(row) } as const;
  }
  if (row.tooLarge || row.fileGone) {
    // When both flags are set, the missing file is the reason given.
    const reason = row.fileGone ? "fileGone" : "tooLarge";
    // Without a delete handler there is no action, so the button goes and the reason stays.
    const act = onDelete && (() => onDelete(row.eventId));
    return { reason, label: "remove", testId: "button-remove-unsent", act } as const;
  }
  // One reason is shown even if both flags are set: not being saved comes before nobody being
  // there, and a row with neither gets the general one. All three offer another try.
  const reason = row.notSavedLocally ? "notSavedLocally" : row.nobodyThere ? "nobodyThere" : "sendFailed";
  return { reason, label: "retry", testId: "button-retry-send", act: () => retryFailedSend(row) } as const;
}
