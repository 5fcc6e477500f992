/*
 * Tells from a message's msgtype which kind of media it shows, if it is one of the four. An image
 * whose stated type is SVG counts as a plain file instead.
 */
import { isSvg } from "../../app/media/cache/inertBlob.ts";
import { readMediaContent } from "./readMediaContent.ts";

const MEDIA_KINDS = ["m.image", "m.video", "m.audio", "m.file"] as const;

export type MediaKind = (typeof MEDIA_KINDS)[number];

/** As what a message's file shows; nothing for a text. */
export function mediaKindOf(content: Readonly<Record<string, unknown>>): MediaKind | undefined {
  const kind = MEDIA_KINDS.find((msgtype) => msgtype === content.msgtype);
  return kind === "m.image" && isSvg(readMediaContent(content).info.mimetype) ? "m.file" : kind;
}
