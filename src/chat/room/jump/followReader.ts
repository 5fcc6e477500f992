import { Direction } from "matrix-js-sdk";
import { pause } from "../../../app/waiting/pause.ts";
import { useTimelineStore } from "../../../model/messages/timelineStore.ts";
import { loadOlderMessages } from "../history/loadOlderMessages.ts";
import type { HistoryOutcome, OpenChat } from "../openChat.ts";
import { showOutside } from "./loadAround.ts";
import { isOpen, type Stretch } from "./stretches.ts";

/** A gap that is only so many rows away from the view is closed before the reader gets there. */
const NEAR_ROWS = 15;
const PAGE_SIZE = 50;
const RETRY_MS = 5000;

interface RowsInView {
  firstId: string;
  lastId: string;
  /** The one of them that keeps its place when rows join the list. */
  heldId: string;
}

interface Reader {
  sees(rows: RowsInView): void;
  /** Closes a gap that lies near the view, also when it has come there by itself. */
  lookForGaps(): void;
  /** Loads what comes before the rows in view. */
  loadOlder(): Promise<HistoryOutcome>;
}

/**
 * A jump brings a stretch of the history into the chat, and messages are missing above and below it. They are loaded as the
 * reader gets there.
 */
export function followReader(chat: OpenChat): Reader {
  const { client, room, roomId, stretches, closed } = chat;
  let inView: RowsInView = { firstId: "", lastId: "", heldId: "" };
  let filling = false;

  const stretchInView = () =>
    room.findEventById(inView.heldId) ? undefined : stretches.find(({ ids }) => ids.has(inView.heldId));

  async function extend(stretch: Stretch, direction: Direction): Promise<HistoryOutcome> {
    const edge = direction === Direction.Forward ? stretch.newest : stretch.oldest;
    try {
      const from = edge.token ?? "";
      const { chunk, end } = await client.createMessagesRequest(roomId, from, PAGE_SIZE, direction);
      if (chunk.length === 0) edge.token = undefined;
      await showOutside(chat, chunk, { direction, from, to: end }, [
        { event_id: edge.id, origin_server_ts: edge.time },
      ]);
      return "more";
    } catch (error) {
      console.warn("[ChatView] Couldn't load the messages next to those jumped to:", error);
      return "failed";
    }
  }

  async function loadOlder(): Promise<HistoryOutcome> {
    const stretch = stretchInView();
    return stretch && isOpen(room, stretch.oldest)
      ? await extend(stretch, Direction.Backward)
      : await loadOlderMessages(chat);
  }

  /** When the messages that can be read in one go begin, if others are missing before them. */
  function gapAbove(): number | undefined {
    const stretch = stretchInView();
    if (stretch) return isOpen(room, stretch.oldest) ? stretch.oldest.time : undefined;
    const oldest = room.getLiveTimeline().getEvents()[0];
    const goesOn = stretches.some(({ ids }) => ids.has(oldest?.getId() ?? ""));
    return goesOn ? undefined : oldest?.getTs();
  }

  /** Closes a gap near the view by a page. Nothing if there is none. */
  function closeGap(): Promise<HistoryOutcome> | undefined {
    const rows = useTimelineStore.getState().getTimeline(roomId);
    const [first = -1, last = -1, held = -1] = [inView.firstId, inView.lastId, inView.heldId].map((id) =>
      rows.findIndex(({ eventId }) => eventId === id),
    );
    const timeAt = (place: number) => rows[Math.min(Math.max(place, 0), rows.length - 1)]?.timestamp ?? 0;
    const stretch = stretchInView();
    if (stretch && isOpen(room, stretch.newest) && timeAt(last + NEAR_ROWS) > stretch.newest.time) {
      return extend(stretch, Direction.Forward);
    }
    const gap = gapAbove();
    if (gap !== undefined && timeAt(held) >= gap && timeAt(first - NEAR_ROWS) < gap) return loadOlder();
    return undefined;
  }

  async function closeGaps(): Promise<void> {
    if (filling) return;
    filling = true;
    for (let outcome: HistoryOutcome | undefined = "more"; outcome && outcome !== "ended" && !closed.aborted;) {
      outcome = await closeGap();
      if (outcome === "failed") await pause(RETRY_MS);
    }
    filling = false;
  }

  function lookForGaps(): void {
    if (stretches.length > 0) void closeGaps();
  }

  return {
    loadOlder,
    lookForGaps,
    sees(rows) {
      inView = rows;
      lookForGaps();
    },
  };
}
