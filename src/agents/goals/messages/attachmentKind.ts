export type AttachmentKind = "file" | "image" | "video" | "audio";

const KIND_BY_MSGTYPE: ReadonlyMap<unknown, AttachmentKind> = new Map([
  ["m.file", "file"],
  ["m.image", "image"],
  ["m.video", "video"],
  ["m.audio", "audio"],
]);

/** Nothing for a message that is no file. */
export function attachmentKindOf({ msgtype }: Readonly<Record<string, unknown>>): AttachmentKind | undefined {
  return KIND_BY_MSGTYPE.get(msgtype);
}
