import { keepUnsentAttachment, type UnsentAttachment } from "../../model/unsent/unsentAttachments.ts";
import { measureAttachment, type Measurements } from "./measureAttachment.ts";
import { usePendingUploadsStore } from "./pendingUploadsStore.ts";

/** A file with what has been done for it so far. A further try goes on from there. */
export interface OutgoingFile {
  attachment: UnsentAttachment;
  /** Settles when the device has its copy, or won't have one. */
  kept: Promise<unknown>;
  /** It would survive a reload. */
  saved: boolean;
  measured: Promise<Measurements>;
  /** The fields of `info` for a video's uploaded poster. */
  thumbnail?: Record<string, unknown>;
  /** The whole message, once the file is on the server. */
  uploaded?: Record<string, unknown>;
}

/** Starts what doesn't wait for the file's turn: the copy on the device, the local preview, the measuring. */
export function prepareAttachment(attachment: UnsentAttachment, origin: "new" | "saved"): OutgoingFile {
  const { txnId, roomId, blob, name, type } = attachment;
  const local = new File([blob], name, { type });
  const uploads = usePendingUploadsStore.getState();
  uploads.addUpload(txnId, roomId, local);

  const keeping = origin === "saved" ? Promise.resolve(true) : keepUnsentAttachment(attachment);
  const file: OutgoingFile = {
    attachment,
    saved: false,
    kept: keeping.then((saved) => (file.saved = saved)),
    measured: measureAttachment(local).then((measurements) => {
      uploads.addMeasurements(txnId, measurements.dimensions, measurements.poster?.blob);
      return measurements;
    }),
  };
  return file;
}
