/*
 * Uploads a file as it is or encrypted, and stores the uploaded bytes on the device under the
 * address that the server gives. For an encrypted file those are the encrypted bytes, so reading
 * them back takes the `file` details of the result.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { encryptAttachmentBytes, type EncryptedFile } from "../../app/media/attachmentCrypto.ts";
import { MEDIA_DISK_ITEM_MAX_BYTES, storeMediaBytes } from "../../app/media/cache/keptMedia.ts";

export interface UploadOptions {
  encrypted: boolean;
  signal: AbortSignal;
  /** From 0 to 1. */
  onProgress?: (fraction: number) => void;
}

export interface UploadResult {
  url: string;
  /** How to decrypt it, where it is encrypted. */
  file?: EncryptedFile;
}

/** What went up is also kept on the device, so that the sender never downloads it. */
export async function uploadFile(client: MatrixClient, file: File, options: UploadOptions): Promise<UploadResult> {
  if (!options.encrypted) {
    const url = await upload(client, file, options);
    // Checked before the read, so that a larger file isn't loaded into memory just for this copy.
    if (file.size <= MEDIA_DISK_ITEM_MAX_BYTES) {
      file.arrayBuffer().then(
        (bytes) => storeMediaBytes(url, bytes, file.type),
        () => {}, // It is fetched when it is needed.
      );
    }
    return { url };
  }
  const { data, info } = await encryptAttachmentBytes(await file.arrayBuffer());
  const sealed = new File([data], "encrypted", { type: "application/octet-stream" });
  const url = await upload(client, sealed, options);
  void storeMediaBytes(url, data, sealed.type);
  return { url, file: { ...info, url } };
}

async function upload(client: MatrixClient, file: File, { signal, onProgress }: UploadOptions): Promise<string> {
  // A signal that is already aborted fires no further event, so the listener below would miss it.
  signal.throwIfAborted();
  const abortController = new AbortController();
  const abort = () => abortController.abort();
  signal.addEventListener("abort", abort);
  try {
    const answer = await client.uploadContent(file, {
      abortController,
      progressHandler: ({ loaded, total }) => onProgress?.(total > 0 ? loaded / total : 0),
    });
    return answer.content_uri;
  } finally {
    // The same signal serves the poster and the video, and would otherwise gather a listener with
    // each upload and retry.
    signal.removeEventListener("abort", abort);
  }
}
