/*
 * Builds the Matrix message content of an attachment from its unsent record and its measurements.
 * `uploadAttachment` adds the address and the poster's fields once the upload is through.
 */
import { BATCH_CONTENT_KEY } from "../../model/unsent/batch.ts";
import type { UnsentAttachment } from "../../model/unsent/unsentAttachments.ts";
import type { Measurements } from "./measureAttachment.ts";

const MEDIA_KINDS = ["image", "video", "audio"];

/** The message of a file, without its address. */
export function attachmentContent(
  { name, type, blob, voice, batch, threadId, lost }: UnsentAttachment,
  { dimensions, poster }: Measurements = {},
): Record<string, unknown> & { info: Record<string, unknown> } {
  // "video/mp4" gives `m.video` and "application/pdf" gives `m.file`; a voice message is audio
  // whatever its type says.
  const kind = voice ? "audio" : (MEDIA_KINDS.find((known) => type.startsWith(`${known}/`)) ?? "file");
  // A poster's duration of 0 becomes undefined here, which keeps the field out of `info`.
  const duration = voice ? voice.durationMs : poster?.durationMs || undefined;
  return {
    msgtype: `m.${kind}`,
    body: name,
    info: {
      mimetype: type,
      ...(!lost && { size: blob.size }),
      ...dimensions,
      ...(duration !== undefined && { duration }),
    },
    ...(voice && {
      "org.matrix.msc3245.voice": {},
      "org.matrix.msc1767.audio": { duration, waveform: voice.waveform },
      "org.matrix.msc3246.waveform": voice.waveform,
    }),
    ...(batch && { [BATCH_CONTENT_KEY]: batch }),
    ...(threadId && { "m.relates_to": { rel_type: "m.thread", event_id: threadId } }),
  };
}
