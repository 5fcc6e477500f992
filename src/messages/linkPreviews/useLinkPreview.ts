import { useEffect, useState } from "react";
import type { LinkPreview } from "./linkPreview.ts";
import { cachedLinkPreview, loadLinkPreview } from "./linkPreviewCache.ts";
import { isAmongLastMessages, isFreshMessage, roomOpenedAt } from "./roomVisits.ts";

const PREVIEW_DELAY_MS = 2000;

/** When each message with a link was first drawn. */
const firstShownAt = new Map<string, number>();

/** The card of a message's link, as soon as showing it moves nothing that the user is reading. */
export function useLinkPreview(
  link: string,
  timestamp: number,
  roomId: string,
  eventId: string,
): LinkPreview | undefined {
  const [fresh] = useState(() => isFreshMessage(roomId, eventId, timestamp));
  const [shown, setShown] = useState<LinkPreview>();
  const preview = shown?.url !== link ? previewAtOnce(link, fresh, roomId, eventId) : shown;
  if (preview && preview !== shown) setShown(preview);
  const isLacking = preview === undefined;

  useEffect(() => {
    if (!isLacking) return;
    if (!firstShownAt.has(eventId)) firstShownAt.set(eventId, Date.now());
    let wanted = true;
    let timer: ReturnType<typeof setTimeout> | undefined;
    void loadLinkPreview(link).then(({ preview: loaded }) => {
      if (!wanted || !loaded) return;
      if (fresh) setShown(loaded);
      else
        timer = setTimeout(() => isAmongLastMessages(roomId, eventId) && setShown(loaded), waitLeft(roomId, eventId));
    });
    return () => {
      wanted = false;
      clearTimeout(timer);
    };
  }, [link, isLacking, fresh, roomId, eventId]);

  return preview;
}

function previewAtOnce(url: string, fresh: boolean, roomId: string, eventId: string): LinkPreview | undefined {
  const entry = cachedLinkPreview(url);
  if (!entry?.preview) return undefined;
  const wasKnown = entry.timestamp <= roomOpenedAt(roomId);
  const isDue = () => waitLeft(roomId, eventId) <= 0 && isAmongLastMessages(roomId, eventId);
  return fresh || wasKnown || isDue() ? entry.preview : undefined;
}

function waitLeft(roomId: string, eventId: string): number {
  return Math.max(roomOpenedAt(roomId), firstShownAt.get(eventId) ?? Date.now()) + PREVIEW_DELAY_MS - Date.now();
}
