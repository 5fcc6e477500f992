import { CircleExclamationPoint, Pin } from "lucide-react";
import { formatMessageTime } from "../../app/values/timeText.ts";
import { retryFailedSend } from "../../media/sending/retryFailedSend.ts";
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
  const editMark = row.editedContent?.unsent ? "widgets.message.editNotSent" : "widgets.message.edited";
  return (
    <p className="meta">
      {isPinned && <Pin className="icon s12" role="img" aria-label={translate("widgets.message.pinned")} />}
      {!isCard && formatMessageTime(progressAt ?? row.timestamp)}
      {isEdited && progressAt === undefined && <span>{translate(editMark)}</span>}
      {own && <RowStatus row={row} />}
    </p>
  );
}

export function FailureLine({ row, onDelete }: { row: TimelineEvent } & Pick<MessageHandlers, "onDelete">) {
  const failure = row.notSavedLocally ? "widgets.message.notSavedLocally" : "widgets.message.sendFailed";
  const wayOut = row.fileGone ? onDelete && (() => onDelete(row.eventId)) : () => retryFailedSend(row);
  return (
    <p className="failure">
      <CircleExclamationPoint className="icon s14" aria-hidden />
      <span>{translate(row.fileGone ? "widgets.message.fileGone" : failure)}</span>
      {wayOut && (
        <button
          type="button"
          onClick={wayOut}
          data-testid={row.fileGone ? "button-remove-unsent" : "button-retry-send"}
        >
          {translate(row.fileGone ? "widgets.message.remove" : "widgets.message.retry")}
        </button>
      )}
    </p>
  );
}
