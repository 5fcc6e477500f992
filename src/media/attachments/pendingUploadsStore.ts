import { create } from "zustand";
import { inertBlob } from "../../app/media/cache/inertBlob.ts";
import { withoutKey } from "../../app/values/withoutKey.ts";

/** Long enough for the message's body to change over to the server's address without a blink. */
const KEEP_COMPLETE_MS = 5000;

/** A file on its way to the server, as its message shows it meanwhile. */
interface PendingUpload {
  txnId: string;
  roomId: string;
  localBlobUrl: string;
  file: File;
  /** From 0 to 1. Only videos report it. */
  progress: number;
  status: "uploading" | "complete" | "failed";
  dimensions?: { w: number; h: number };
  posterUrl?: string;
  mxcUrl?: string;
  eventId?: string;
}

interface PendingUploadsState {
  /** By transaction ID. */
  uploads: Readonly<Record<string, PendingUpload>>;
  addUpload(txnId: string, roomId: string, file: File): void;
  addMeasurements(txnId: string, dimensions: PendingUpload["dimensions"], poster?: Blob): void;
  updateProgress(txnId: string, progress: number): void;
  markComplete(txnId: string, mxcUrl?: string): void;
  markFailed(txnId: string): void;
  addEventIdMapping(txnId: string, eventId: string): void;
  removeUpload(txnId: string): void;
}

const objectUrl = (blob: Blob): string => URL.createObjectURL(inertBlob(blob));

export const usePendingUploadsStore = create<PendingUploadsState>()((set, get) => {
  const put = (upload: PendingUpload) => set(({ uploads }) => ({ uploads: { ...uploads, [upload.txnId]: upload } }));

  function change(txnId: string, changes: Partial<PendingUpload>): void {
    const upload = get().uploads[txnId];
    if (upload) put({ ...upload, ...changes });
  }

  return {
    uploads: {},
    addUpload: (txnId, roomId, file) =>
      put({ txnId, roomId, file, localBlobUrl: objectUrl(file), progress: 0, status: "uploading" }),
    addMeasurements(txnId, dimensions, poster) {
      if (get().uploads[txnId]) change(txnId, { dimensions, posterUrl: poster && objectUrl(poster) });
    },
    updateProgress: (txnId, progress) => change(txnId, { progress, status: "uploading" }),
    markComplete(txnId, mxcUrl) {
      change(txnId, { status: "complete", progress: 1, mxcUrl });
      setTimeout(() => get().removeUpload(txnId), KEEP_COMPLETE_MS);
    },
    markFailed: (txnId) => change(txnId, { status: "failed" }),
    addEventIdMapping: (txnId, eventId) => change(txnId, { eventId }),
    removeUpload(txnId) {
      const upload = get().uploads[txnId];
      if (!upload) return;
      set(({ uploads }) => ({ uploads: withoutKey(uploads, txnId) }));
      URL.revokeObjectURL(upload.localBlobUrl);
      if (upload.posterUrl) URL.revokeObjectURL(upload.posterUrl);
    },
  };
});

/** The upload behind a message, known by its row's ID or by its address, pending or final. */
export function usePendingUpload(...ids: (string | undefined)[]): PendingUpload | undefined {
  return usePendingUploadsStore(({ uploads }) =>
    Object.values(uploads).find(({ txnId, eventId, mxcUrl }) =>
      [txnId, `pending:${txnId}`, eventId, mxcUrl].some((id) => id !== undefined && ids.includes(id)),
    ),
  );
}
