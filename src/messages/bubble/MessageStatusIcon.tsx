/*
 * Shows how far an own message has come, as a single icon. The row's send status decides as long
 * as there is one; after that the read receipts do.
 */
import { Check, CheckCheck, Clock, X } from "lucide-react";
import { useReaders } from "../../model/messages/readReceiptsStore.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { translate } from "../../text/translate.ts";

const MARKS = {
  sending: { Icon: Clock, className: "icon s12" },
  failed: { Icon: X, className: "icon s12 lost" },
  sent: { Icon: Check, className: "icon s14" },
  read: { Icon: CheckCheck, className: "icon s14 read" },
};

type MessageStatus = keyof typeof MARKS;

/** How far an own message has come. A view of its own, so that a receipt redraws nothing but ticks. */
export function RowStatus({ row }: { row: TimelineEvent }) {
  // A hook can't be skipped, so a row that still has a send status passes undefined in place of
  // its event ID.
  const readers = useReaders(row.roomId, row.sendStatus ? undefined : row.eventId);
  // The sender's own receipt doesn't count: readers holding just the sender give "sent", and one
  // other user makes it "read".
  const settled = readers.some((userId) => userId !== row.sender) ? "read" : "sent";
  // A queued message shares the clock of one being sent, as the table has no mark for it.
  return <MessageStatusIcon status={row.sendStatus === "queued" ? "sending" : (row.sendStatus ?? settled)} />;
}

function MessageStatusIcon({ status }: { status: MessageStatus }) {
  const { Icon, className } = MARKS[status];
  return <Icon className={className} role="img" aria-label={translate(`widgets.status.${status}`)} />;
}
