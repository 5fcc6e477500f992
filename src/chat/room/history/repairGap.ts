import { pause } from "../../../app/waiting/pause.ts";
import { useThreadsStore } from "../../../model/threads/threadsStore.ts";
import type { OpenChat } from "../openChat.ts";
import { rebuildTimeline } from "../rebuildTimeline.ts";
import { dropFragments, isSplit, mergeOlderFragments } from "./fragments.ts";
import { inHistoryTurn, pageBack } from "./pageBack.ts";

const GAP_PAGES = 5;
const GAP_PAGE_SIZE = 50;
const RETRY_MS = 5000;

/**
 * Loads the messages that a sync has skipped. Of a gap too long for that, the older side goes: nothing on screen would
 * show that messages are missing in between.
 */
export async function repairGap(chat: OpenChat): Promise<void> {
  try {
    await inHistoryTurn(chat.roomId, () => closeGap(chat));
  } catch (error) {
    console.warn("[ChatView] Couldn't load the messages that were missed:", error);
    void pause(RETRY_MS).then(() => (chat.closed.aborted ? undefined : repairGap(chat)));
  }
  rebuildTimeline(chat);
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
  dropFragments(room, () => true);
  useThreadsStore.getState().forgetLoads(room.roomId);
}
