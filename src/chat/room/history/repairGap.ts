import { EventType } from "matrix-js-sdk";
import { untilAnswered } from "../../../app/client/answers.ts";
import { isRefusal } from "../../../app/client/sending/isRefusal.ts";
import { scrollPlaces } from "../../../messages/list/scrolling/scrollPlaces.ts";
import { useTimelineStore } from "../../../model/messages/timelineStore.ts";
import { useThreadsStore } from "../../../model/threads/threadsStore.ts";
import { loadAround } from "../jump/loadAround.ts";
import type { OpenChat } from "../openChat.ts";
import { rebuildTimeline } from "../rebuildTimeline.ts";
import { dropFragments, isSplit, mergeOlderFragments } from "./fragments.ts";
import { inHistoryTurn, pageBack } from "./pageBack.ts";

const GAP_PAGES = 5;
const GAP_PAGE_SIZE = 50;

/** Loads the messages that a sync has skipped. Of a gap too long for that, only what is being read stays above it. */
export async function repairGap(chat: OpenChat): Promise<void> {
  const repair = () =>
    inHistoryTurn(chat.roomId, () => closeGap(chat)).finally(() => {
      rebuildTimeline(chat);
      // Replies that aren't loaded may have been deleted in it.
      if (useThreadsStore.getState().getThreads(chat.roomId).length > 0) chat.listThreadsSoon();
      chat.progress.setState(({ repairs }) => ({ repairs: repairs + 1 }));
    });
  // The chat opens with what is there.
  await repair().catch(() => void untilAnswered(repair, chat.closed));
}

async function closeGap(chat: OpenChat): Promise<void> {
  const { room, closed } = chat;
  const live = room.getLiveTimeline();
  // A newer reset has asked for a repair of its own.
  const isOvertaken = () => closed.aborted || room.getLiveTimeline() !== live;
  mergeOlderFragments(room);
  dropFragments(room, (fragment) => fragment.getEvents().length === 0);
  for (let page = 0; page < GAP_PAGES && isSplit(room) && !isOvertaken(); page += 1) {
    if ((await pageBack(chat, GAP_PAGE_SIZE)) !== "more") break;
  }
  if (isOvertaken() || !isSplit(room)) return;
  await keepRowsBeingRead(chat);
  if (isOvertaken()) return;
  dropFragments(room, () => true);
  useThreadsStore.getState().forgetLoads(room.roomId);
}

/** As after a jump to them: only the server knows what was edited or deleted in the gap. */
export async function keepRowsBeingRead(chat: OpenChat): Promise<void> {
  const { roomId, contextRows, stretches, lookedUp } = chat;
  const place = scrollPlaces.get(roomId);
  if (!place) return;
  const shown = useTimelineStore.getState().getTimeline(roomId);
  const isKept = (eventId: string) => stretches.some(({ ids }) => ids.has(eventId));
  for (const row of [place, ...place.others]) {
    if (row !== place && isKept(row.id)) continue;
    await loadAround(chat, row.id, true).catch((error: unknown) => {
      if (!isRefusal(error)) throw error;
    });
  }
  // A jump brings messages alone. The calls and changes between these would leave holes.
  for (const row of shown) {
    if (row.type === EventType.RoomMessage || !isKept(row.eventId)) continue;
    contextRows.set(row.eventId, row);
    lookedUp.reactions.add(row.eventId);
  }
}
