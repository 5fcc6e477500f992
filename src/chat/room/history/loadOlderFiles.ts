import { toGalleryItems } from "../../../media/gallery/galleryItems.ts";
import { useTimelineStore } from "../../../model/messages/timelineStore.ts";
import type { HistoryOutcome, OpenChat } from "../openChat.ts";
import { loadOlderMessages } from "./loadOlderMessages.ts";

/** Loads until the list of files and media has something new to show, or nobody looks at it any more. */
export async function loadOlderFiles(chat: OpenChat, left: AbortSignal): Promise<HistoryOutcome> {
  const countFiles = () => {
    const ignored = chat.client.getIgnoredUsers();
    const rows = useTimelineStore.getState().getTimeline(chat.roomId);
    return toGalleryItems(rows.filter(({ sender }) => !ignored.includes(sender))).length;
  };
  const before = countFiles();
  let outcome: HistoryOutcome;
  do outcome = await loadOlderMessages(chat);
  while (outcome === "more" && countFiles() === before && !left.aborted && !chat.closed.aborted);
  return outcome;
}
