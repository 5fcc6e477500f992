import { type MatrixClient, MatrixError } from "matrix-js-sdk";
import { FileGoneError } from "../../app/client/sending/isRefusal.ts";
import { SendNotReadyError, waitForRoomEncryption } from "../../app/client/sending/sendGuard.ts";
import { keepMediaInMemory } from "../../app/media/cache/memoryMedia.ts";
import { loadOptional } from "../../app/waiting/loadOptional.ts";
import { readableCopy } from "../../model/unsent/pickedFiles.ts";
import { getUnsentAttachment } from "../../model/unsent/unsentAttachments.ts";
import type { Turn } from "../sending/queue/RoomQueue.ts";
import { attachmentContent } from "./attachmentContent.ts";
import type { OutgoingFile } from "./outgoingFile.ts";
import { usePendingUploadsStore } from "./pendingUploadsStore.ts";
import { uploadFile, type UploadOptions, type UploadResult } from "./uploadFile.ts";
import { exceedsUploadLimit } from "./uploadLimit.ts";
import type { VideoPoster } from "./video/makeVideoPoster.ts";

const UPLOAD_MAX_TRIES = 3;
const MP4_TYPES = new Set(["video/mp4", "video/quicktime"]);

/** Brings a file and its poster to the server, and gives the message that names them. */
export async function uploadAttachment(
  client: MatrixClient,
  outgoing: OutgoingFile,
  turn: Turn,
): Promise<Record<string, unknown>> {
  const { txnId, roomId, type } = outgoing.attachment;
  const uploads = usePendingUploadsStore.getState();
  uploads.updateProgress(txnId, 0);
  const source = await readableFile(outgoing);
  const measurements = await outgoing.measured;
  await waitForOnline(turn.signal);

  // It may have been picked while the limit was unknown. A server hangs up on a file that is too large, which looks
  // like a bad line: the tries would never end, and hold up the whole room.
  if (await exceedsUploadLimit(source)) throw new MatrixError({ errcode: "M_TOO_LARGE" }, 413);
  const encryption = await waitForRoomEncryption(client, roomId);
  if (encryption === "unknown") throw new SendNotReadyError();
  const options: UploadOptions = { encrypted: encryption !== "plain", signal: turn.signal };
  if (measurements.poster) outgoing.thumbnail ??= await uploadPoster(client, measurements.poster, options);

  const file = MP4_TYPES.has(type) ? await withIndexFirst(source) : source;
  const onProgress = type.startsWith("video/") ? (done: number) => uploads.updateProgress(txnId, done) : undefined;
  const result = await despiteStalls(() => turn.longWork(uploadFile(client, file, { ...options, onProgress })), turn);

  keepMediaInMemory(result.url, source);
  uploads.markComplete(txnId, result.url);
  const content = attachmentContent(outgoing.attachment, measurements);
  const address = result.file ? { file: result.file } : { url: result.url };
  return { ...content, ...address, info: { ...content.info, ...outgoing.thumbnail } };
}

/** From the device's copy where there is one: the picked file may have been moved since. */
async function readableFile({ attachment }: OutgoingFile): Promise<File> {
  if (attachment.lost) throw new FileGoneError("The page ended before the file was kept");
  const kept = (await getUnsentAttachment(attachment.txnId)) ?? attachment;
  const blob = await readableCopy(kept.blob);
  try {
    await blob.slice(0, 1).arrayBuffer();
  } catch (cause) {
    throw new FileGoneError("The file can't be read any more", { cause });
  }
  return new File([blob], attachment.name, { type: attachment.type });
}

async function waitForOnline(signal: AbortSignal): Promise<void> {
  signal.throwIfAborted();
  if (navigator.onLine) return;
  await new Promise((resolve, reject) => {
    window.addEventListener("online", resolve, { once: true, signal });
    signal.addEventListener("abort", () => reject(signal.reason), { once: true });
  });
}

/** A transfer that breaks off ends with the same error as one that the user stops. */
async function despiteStalls(upload: () => Promise<UploadResult>, { signal }: Turn): Promise<UploadResult> {
  for (let tries = 1; ; tries++) {
    try {
      return await upload();
    } catch (error) {
      const stalled = error instanceof DOMException && error.name === "AbortError" && !signal.aborted;
      if (!stalled || tries === UPLOAD_MAX_TRIES) throw error;
      console.warn("[sendAttachment] Upload stalled, trying again");
    }
  }
}

async function uploadPoster(client: MatrixClient, { blob, thumbW, thumbH }: VideoPoster, options: UploadOptions) {
  try {
    const { url, file } = await uploadFile(client, new File([blob], "thumbnail.jpg", { type: blob.type }), options);
    const thumbnail_info = { mimetype: blob.type, size: blob.size, w: thumbW, h: thumbH };
    return { ...(file ? { thumbnail_file: file } : { thumbnail_url: url }), thumbnail_info };
  } catch (error) {
    options.signal.throwIfAborted();
    // The video matters, its poster doesn't.
    console.warn("[sendAttachment] Couldn't upload the video's frame:", error);
    return undefined;
  }
}

async function withIndexFirst(video: File): Promise<File> {
  // Where that code can't be loaded, the video still plays once it is downloaded whole.
  const code = await loadOptional(() => import("./video/mp4Faststart.ts")).catch(() => undefined);
  return code ? new File([await code.mp4Faststart(video)], video.name, { type: video.type }) : video;
}
