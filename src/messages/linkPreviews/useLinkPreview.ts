/*
 * Holds a fetched card back until it may be shown. A fresh message, or a card known before the
 * room was opened, gets it during render; otherwise a timer waits and then checks the message's
 * place.
 */
import { useEffect, useState } from "react";
import { useAnswer } from "../../app/client/answers.ts";
import type { LinkPreview } from "./linkPreview.ts";
import { linkPreviewOf } from "./linkPreviewCache.ts";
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
  // Kept from the first render, as the answer would change with time.
  const [fresh] = useState(() => isFreshMessage(roomId, eventId, timestamp));
  const { data: known, dataUpdatedAt } = useAnswer(linkPreviewOf(link));
  const [shown, setShown] = useState<LinkPreview>();
  const isWaiting = known && shown?.url !== link;
  const isAtHand = fresh || dataUpdatedAt <= roomOpenedAt(roomId);
  if (isWaiting && (isAtHand || (waitLeft(roomId, eventId) <= 0 && isAmongLastMessages(roomId, eventId)))) {
    // Setting state while rendering ends after one repeat, because the card's url then equals the
    // link.
    setShown(known);
  }

  useEffect(() => {
    if (!firstShownAt.has(eventId)) firstShownAt.set(eventId, Date.now());
    if (!isWaiting) return undefined;
    // Checked when the timer fires, since the user may have scrolled away meanwhile.
    const show = () => isAmongLastMessages(roomId, eventId) && setShown(known);
    const timer = setTimeout(show, waitLeft(roomId, eventId));
    return () => clearTimeout(timer);
  }, [isWaiting, known, roomId, eventId]);

  return shown?.url === link ? shown : undefined;
}

function waitLeft(roomId: string, eventId: string): number {
  // Opened at 10,000, drawn at 10,500 and now 11,000 leaves 1500 ms.
  return Math.max(roomOpenedAt(roomId), firstShownAt.get(eventId) ?? Date.now()) + PREVIEW_DELAY_MS - Date.now();
}
