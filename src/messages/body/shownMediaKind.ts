import { type MediaKind, mediaKindOf } from "../../model/files/mediaKind.ts";
import { readMediaContent } from "../../model/files/readMediaContent.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";

/** Nothing for a text, and for a file without an address, which shows as its name. */
export function shownMediaKind({ content }: TimelineEvent): MediaKind | undefined {
  const kind = mediaKindOf(content);
  return kind && readMediaContent(content).url ? kind : undefined;
}

/** A file that is still going up has an address that exists on this device only. */
export function isMediaWithoutUpload({ content }: TimelineEvent): boolean {
  return mediaKindOf(content) !== undefined && !readMediaContent(content).url.startsWith("mxc://");
}
