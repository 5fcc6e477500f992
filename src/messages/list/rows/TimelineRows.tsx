import { memo, useState } from "react";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import type { MessageHandlers } from "../../bubble/bubbleProps.ts";
import { dayLabel } from "./dayLabel.ts";
import type { RowLayout } from "./layOutRows.ts";
import { keepRowsInBlocks } from "./rowBlocks.ts";
import { TimelineRow } from "./TimelineRow.tsx";
import { useToday } from "./useToday.ts";

interface TimelineRowsProps {
  roomId: string;
  layouts: readonly RowLayout[];
  firstDrawn?: number;
  /** Rows that only take up room so far. */
  toCome?: ReadonlySet<string>;
  lines: ReadonlyMap<string, string>;
  /** The row with the unread line, and whether that is certain. */
  markerId?: string;
  markerSettled: boolean;
  pinnedEventIds?: readonly string[];
  unreadMentions?: ReadonlySet<string>;
  isThreadContext?: boolean;
  handlers: MessageHandlers;
  onLoadChatHistory?: () => void;
}

/** Blocks with one element for each row, and nothing else: the scrolling counts on that. */
export const TimelineRows = memo(function TimelineRows(props: TimelineRowsProps) {
  const { layouts, firstDrawn, toCome, lines, markerId, pinnedEventIds, unreadMentions } = props;
  const myUserId = useSessionStore((state) => state.userId);
  const hasBackup = useSessionStore((state) => state.backupStatus?.isTrusted);
  const marker = props.markerSettled ? "line" : "spot";
  const today = useToday();
  const [intoBlocks] = useState(() => keepRowsInBlocks(({ row }: RowLayout) => keyOf(row)));

  const draw = ({ row, drawn, missing, goalRun, changesTopic, position, startsDay }: RowLayout) =>
    drawn && !toCome?.has(row.eventId) ? (
      <TimelineRow
        key={keyOf(row)}
        row={row}
        roomId={props.roomId}
        position={position}
        day={startsDay ? dayLabel(row.timestamp, today) : undefined}
        marker={row.eventId === markerId ? marker : undefined}
        missing={missing}
        goalRun={goalRun}
        changesTopic={changesTopic}
        systemLine={lines.get(row.eventId)}
        isOwn={row.sender === myUserId}
        isPinned={pinnedEventIds?.includes(row.eventId) ?? false}
        unreadMention={unreadMentions?.has(row.eventId) ?? false}
        isThreadContext={props.isThreadContext ?? false}
        handlers={props.handlers}
        onLoadChatHistory={missing > 0 && !hasBackup ? props.onLoadChatHistory : undefined}
      />
    ) : (
      <div key={row.eventId} className={drawn ? "row-to-come" : undefined} data-event-id={row.eventId} />
    );

  return (
    <div className="timeline-rows">
      {intoBlocks(layouts.slice(firstDrawn)).map(({ id, rows }) => (
        <div key={id}>{rows.map(draw)}</div>
      ))}
    </div>
  );
});

/** An own message keeps its element when it gets the server's ID. */
const keyOf = (row: RowLayout["row"]): string => row.stableId ?? row.eventId;
