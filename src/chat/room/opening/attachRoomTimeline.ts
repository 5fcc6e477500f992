import { Direction, KnownMembership, type Room } from "matrix-js-sdk";
import type { StoreApi } from "zustand";
import { decryptLoaded } from "../../../app/client/events/decryptLoaded.ts";
import { loadedEvents } from "../../../app/client/events/loadedEvents.ts";
import { pause } from "../../../app/waiting/pause.ts";
import { scrollPlaces } from "../../../messages/list/scrolling/scrollPlaces.ts";
import { subscribeToRoom } from "../../../model/messages/readReceiptsStore.ts";
import { useTimelineStore } from "../../../model/messages/timelineStore.ts";
import { hasRead } from "../../../model/rooms/readPoint.ts";
import { restoreHistoryOnOpen } from "../../history/restoreHistory.ts";
import { usePinnedEventsStore } from "../../pins/pinnedEventsStore.ts";
import { isSplit } from "../history/fragments.ts";
import { loadOlderMessages } from "../history/loadOlderMessages.ts";
import { inHistoryTurn, pageBack } from "../history/pageBack.ts";
import { keepRowsBeingRead, repairGap } from "../history/repairGap.ts";
import { takeUpStretches } from "../jump/leftStretches.ts";
import { followLiveEvents } from "../live/followLiveEvents.ts";
import { afterLastCall, builtRoomIds, type ChatProgress, type OpenChat } from "../openChat.ts";
import { rebuildTimeline } from "../rebuildTimeline.ts";
import { fetchPartReactions } from "../rows/contextRows.ts";
import { roleOf } from "../rows/eventRows.ts";
import { repairPowerLevels } from "./repairPowerLevels.ts";
import { hasMissedDeletions, threadLister } from "./threadLister.ts";

const REBUILD_DELAY_MS = 300;
const FIRST_PAGE_SIZE = 30;
const FIRST_FILL_ROWS = 20;
const FIRST_FILL_LOADS = 5;
const FRAME_MS = 17;

/** Opens a room's chat: its rows are built and kept current until the signal closes it. */
export function attachRoomTimeline(room: Room, progress: StoreApi<ChatProgress>, closed: AbortSignal): OpenChat {
  const chat: OpenChat = {
    client: room.client,
    room,
    roomId: room.roomId,
    progress,
    closed,
    ...takeUpStretches(room, closed),
    lookedUp: { editTargets: new Set(), threadRoots: new Set(), reactions: new Set() },
    rebuildSoon: afterLastCall(closed, REBUILD_DELAY_MS, () => rebuildTimeline(chat)),
    listThreadsSoon: threadLister(room, closed),
    historyExhausted: false,
  };
  usePinnedEventsStore.getState().initializePinnedEvents(room.roomId);
  followLiveEvents(chat);
  for (const { ids, oldest, newest } of chat.stretches) {
    void fetchPartReactions(chat, { direction: Direction.Forward, from: oldest.token, to: newest.token }, [...ids]);
  }
  closed.addEventListener("abort", subscribeToRoom(room));

  progress.setState({ chat, roomNotFound: false, attaching: true, isLoadingMore: false });
  open(chat)
    .catch((error: unknown) => console.error("[ChatView] Opening the chat failed:", error))
    .finally(() => closed.aborted || progress.setState({ loading: false, attaching: false, filling: false }));
  return chat;
}

async function open(chat: OpenChat): Promise<void> {
  const { client, room, roomId } = chat;
  // The server shows nothing of a room to somebody who is only invited.
  if (room.getMyMembership() === KnownMembership.Invite) return rebuildTimeline(chat);
  void repairPowerLevels(client, room);

  const wasBuilt = builtRoomIds.has(roomId);
  if (wasBuilt && holdsPlace(chat)) {
    // The rows on screen are those of the last visit. They are painted first; what came since doesn't wait for the disk.
    await Promise.all([decryptLoaded(client, loadedEvents(room)), pause(FRAME_MS)]);
    rebuildTimeline(chat);
  } else if (!scrollPlaces.get(roomId)) {
    await showFirstScreen(chat);
  }
  await Promise.all([decryptLoaded(client, loadedEvents(room)), inHistoryTurn(roomId, () => loadFirstEvents(chat))]);
  // The chat shows what is at hand, if the line is down.
  if (wasBuilt && !holdsPlace(chat)) await keepRowsBeingRead(chat).catch(() => undefined);
  rebuildTimeline(chat);
  if (hasMissedDeletions(room)) chat.listThreadsSoon();
  if (isSplit(room)) await repairGap(chat);
  await fillFirstScreen(chat);
}

/** After a look at another tab, a new client holds only the latest messages, and the user may be reading further up. */
function holdsPlace({ room, roomId, contextRows }: OpenChat): boolean {
  const place = scrollPlaces.get(roomId);
  return !place || room.findEventById(place.id) !== undefined || contextRows.has(place.id);
}

/** Decrypting takes most of an opening's time, and the latest messages needn't wait for those above them. */
async function showFirstScreen(chat: OpenChat): Promise<void> {
  const { client, room } = chat;
  const events = room.getLiveTimeline().getEvents();
  const messages = events.filter((event) => !event.isRedacted() && roleOf(event).kind === "message");
  const first = messages.at(-FIRST_FILL_ROWS) ?? messages[0];
  // The line above the unread messages needs all of them.
  if (!first || !hasRead(room, first)) return;
  const fromFirst = () => events.slice(events.indexOf(first));
  await decryptLoaded(client, fromFirst());
  rebuildTimeline(chat, fromFirst());
  await pause(FRAME_MS);
}

async function loadFirstEvents(chat: OpenChat): Promise<void> {
  const { client, room } = chat;
  if (!isSplit(room)) await restoreHistoryOnOpen(client, room);
  if (room.getLiveTimeline().getEvents().length > 0) return;
  await pageBack(chat, FIRST_PAGE_SIZE).catch((error: unknown) =>
    console.error("[ChatView] Initial pagination failed:", error),
  );
}

async function fillFirstScreen(chat: OpenChat): Promise<void> {
  const isShort = () => useTimelineStore.getState().getTimeline(chat.roomId).length < FIRST_FILL_ROWS;
  for (let load = 0; load < FIRST_FILL_LOADS && !chat.closed.aborted && isShort(); load += 1) {
    chat.progress.setState({ filling: true });
    if ((await loadOlderMessages(chat)) !== "more") return;
  }
}
