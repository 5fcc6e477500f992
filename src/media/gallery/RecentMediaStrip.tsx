/*
 * Shows the three newest pictures and videos among the given events, or nothing when there are
 * none. Files are filtered out before the cut, so they don't use up places, and the list is
 * rebuilt only when the events array changes.
 */
import { useMemo } from "react";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { translate } from "../../text/translate.ts";
import { isVisual, toGalleryItems } from "./galleryItems.ts";
import { CompactMediaThumbnail } from "./MediaThumbnail.tsx";

const SHOWN = 3;

export function RecentMediaStrip({ events }: { events: readonly TimelineEvent[] }) {
  const items = useMemo(() => toGalleryItems(events).filter(isVisual).slice(0, SHOWN), [events]);
  if (items.length === 0) return null;
  return (
    <span className="recent-media" role="group" aria-label={translate("widgets.media.recent")}>
      {items.map((item) => (
        <CompactMediaThumbnail key={item.id} item={item} />
      ))}
    </span>
  );
}
