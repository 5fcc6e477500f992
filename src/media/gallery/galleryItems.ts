import type { FileMessage } from "../../model/files/fileViewerStore.ts";
import { type MediaKind, mediaKindOf } from "../../model/files/mediaKind.ts";
import { type MediaContent, readMediaContent } from "../../model/files/readMediaContent.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import type { FileToSave } from "../downloads/downloadsStore.ts";

export interface GalleryItem extends MediaContent, FileMessage {
  /** Stays the same when the server confirms an own message. */
  id: string;
  msgtype: Exclude<MediaKind, "m.audio">;
}

/** The pictures, videos and files among a chat's rows, newest first. */
export function toGalleryItems(rows: readonly TimelineEvent[]): GalleryItem[] {
  const items = rows.flatMap(({ stableId, eventId, roomId, sender, timestamp, content }) => {
    const msgtype = mediaKindOf(content);
    const media = readMediaContent(content);
    if (!msgtype || media.isVoice || !media.url) return [];
    const shownAs = msgtype === "m.audio" ? "m.file" : msgtype;
    return { ...media, id: stableId ?? eventId, eventId, roomId, sender, timestamp, msgtype: shownAs };
  });
  return items.toSorted((one, other) => other.timestamp - one.timestamp);
}

export const isVisual = ({ msgtype }: GalleryItem): boolean => msgtype !== "m.file";

/** As fetching and saving take it. */
export function fileOf({ url, body, info, encryptedFile }: GalleryItem): FileToSave {
  return { url, name: body, mimeType: info.mimetype, size: info.size, encryptedFile };
}

/** Another server may stamp an event with a moment that no calendar has. */
export function formatMoment(format: Intl.DateTimeFormat, timestamp: number): string {
  return Number.isNaN(new Date(timestamp).getTime()) ? "" : format.format(timestamp);
}
