import { readMediaContent } from "../../model/files/readMediaContent.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";

const MEDIA_KINDS = ["m.image", "m.video", "m.audio", "m.file"] as const;

/** Nothing for a text, and for a file without an address, which shows as its name. */
export function mediaKindOf({ content }: TimelineEvent): (typeof MEDIA_KINDS)[number] | undefined {
  const kind = MEDIA_KINDS.find((msgtype) => msgtype === content.msgtype);
  return kind && readMediaContent(content).url ? kind : undefined;
}

/** A file that is still going up has an address that exists on this device only. */
export function isMediaWithoutUpload({ content }: TimelineEvent): boolean {
  const isMedia = MEDIA_KINDS.some((msgtype) => msgtype === content.msgtype);
  return isMedia && !readMediaContent(content).url.startsWith("mxc://");
}
