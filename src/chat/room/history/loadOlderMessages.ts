import { Direction } from "matrix-js-sdk";
import { countTimelineRows } from "../../../messages/list/countTimelineRows.ts";
import { useTimelineStore } from "../../../model/messages/timelineStore.ts";
import { isDirectChat } from "../../../model/rooms/isDirectChat.ts";
import { useRoomsStore } from "../../../model/rooms/roomsStore.ts";
import { restoreOlderHistory } from "../../history/restoreHistory.ts";
import type { HistoryOutcome, OpenChat } from "../openChat.ts";
import { rebuildTimeline } from "../rebuildTimeline.ts";
import { isSplit } from "./fragments.ts";
import { inHistoryTurn, pageBack } from "./pageBack.ts";

const MAX_HISTORY_ROUNDS = 10;
const MIN_NEW_ROWS_PER_LOAD = 15;
const FIRST_PAGE_SIZE = 30;
/** A first page that showed too little was full of edits, reactions or replies in threads; more of those will follow. */
const LATER_PAGE_SIZE = 240;

/** Loads until the chat has so many older rows: first what is kept on the device, then from the server. */
export function loadOlderMessages(chat: OpenChat, count = MIN_NEW_ROWS_PER_LOAD): Promise<HistoryOutcome> {
  const { room, roomId, progress } = chat;
  if (chat.olderLoad) return chat.olderLoad;
  if (chat.historyExhausted && !room.getLiveTimeline().getPaginationToken(Direction.Backward)) {
    return Promise.resolve("ended");
  }
  progress.setState({ isLoadingMore: true });
  chat.olderLoad = inHistoryTurn(roomId, () => loadRounds(chat, count))
    .catch((error: unknown): HistoryOutcome => {
      console.error("[ChatView] Error loading more messages:", error);
      return "failed";
    })
    .then((outcome) => {
      chat.olderLoad = undefined;
      chat.historyExhausted = outcome === "ended";
      if (!chat.closed.aborted) progress.setState({ isLoadingMore: false });
      return outcome;
    });
  return chat.olderLoad;
}

async function loadRounds(chat: OpenChat, count: number): Promise<HistoryOutcome> {
  const { client, room, closed } = chat;
  const enough = countVisibleRows(chat) + count;
  for (let round = 0; round < MAX_HISTORY_ROUNDS && !closed.aborted && countVisibleRows(chat) < enough; round += 1) {
    // What is kept goes on from the older side of a gap.
    const restored = !isSplit(room) && (await restoreOlderHistory(client, room)) > 0;
    const outcome = restored ? "more" : await pageBack(chat, round === 0 ? FIRST_PAGE_SIZE : LATER_PAGE_SIZE);
    rebuildTimeline(chat);
    if (outcome !== "more") return outcome;
  }
  return "more";
}

function countVisibleRows({ room, roomId }: OpenChat): number {
  const { isDirect = isDirectChat(room), isSelf = false } = useRoomsStore.getState().getRoom(roomId) ?? {};
  return countTimelineRows(useTimelineStore.getState().getTimeline(roomId), {
    myUserId: room.myUserId,
    isDirect,
    isSelf,
    memberCount: room.getJoinedMemberCount(),
    nameOf: () => undefined,
  });
}
