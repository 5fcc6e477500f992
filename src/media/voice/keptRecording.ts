import { isRecord } from "../../app/values/isRecord.ts";
import { withUnsentAttachmentStore } from "../../model/unsent/attachmentDatabase.ts";
import type { VoiceRecording } from "../../model/unsent/composed.ts";
import { readUnsentRecord, removeUnsentRecord, writeUnsentRecord } from "../../model/unsent/unsentRecords.ts";

/** Says what there is on the device. The sound itself lies among the files that wait to be sent. */
interface RecordingNote extends Omit<VoiceRecording, "blob"> {
  type: string;
  /** The sound is written as it comes, a piece at a time. */
  pieces: number;
}

export type KeptRecording = ReturnType<typeof keptRecording>;

/** The device's copy of what was recorded for a draft. */
export function keptRecording(userId: string, draftId: string) {
  let pieces = 0;
  let bytes = 0;
  let lastStep: Promise<unknown> | undefined;

  function readNote(): RecordingNote | undefined {
    const note = readUnsentRecord("wyndlark_recordings", userId, draftId);
    return isRecordingNote(note) ? note : undefined;
  }

  /** One after another: what is thrown away must not come back with a piece that was on its way. */
  function next(step: () => Promise<unknown>): Promise<unknown> {
    lastStep = Promise.resolve(lastStep)
      .then(step)
      .catch((error: unknown) => console.warn("[keptRecording] Couldn't change the kept recording:", error));
    return lastStep;
  }

  const piecesUpTo = (end: number) => IDBKeyRange.bound([userId, draftId, 0], [userId, draftId, end], false, true);

  return {
    length: () => readNote()?.durationMs,

    /** Adds what has come since the last time, as long as the recording is wanted. */
    add({ blob, durationMs, waveform }: VoiceRecording, isWanted: () => boolean): Promise<unknown> {
      return next(async () => {
        const sound = await blob.slice(bytes).arrayBuffer();
        if (!isWanted()) return;
        const record = { txnId: [userId, draftId, pieces], sound };
        await withUnsentAttachmentStore("readwrite", (store) => store.put(record));
        if (!isWanted()) return;
        pieces += 1;
        bytes = blob.size;
        const note: RecordingNote = { type: blob.type, durationMs, waveform, pieces };
        writeUnsentRecord("wyndlark_recordings", userId, draftId, note);
      });
    },

    async read(): Promise<VoiceRecording> {
      const note = readNote();
      const records: unknown[] = note
        ? await withUnsentAttachmentStore("readonly", (store) => store.getAll(piecesUpTo(note.pieces)))
        : [];
      const sounds = records
        .map((record) => isRecord(record) && record.sound)
        .filter((it) => it instanceof ArrayBuffer);
      if (!note || sounds.length < note.pieces) throw new Error("The recording is no longer on this device");
      return { blob: new Blob(sounds, { type: note.type }), durationMs: note.durationMs, waveform: note.waveform };
    },

    forget(): void {
      if (!lastStep && !readNote()) return;
      removeUnsentRecord("wyndlark_recordings", userId, draftId);
      void next(async () => {
        [pieces, bytes] = [0, 0];
        await withUnsentAttachmentStore("readwrite", (store) => store.delete(piecesUpTo(Infinity)));
      });
    },
  };
}

function isRecordingNote(value: unknown): value is RecordingNote {
  return (
    isRecord(value) &&
    typeof value.type === "string" &&
    [value.durationMs, value.pieces].every(Number.isFinite) &&
    Array.isArray(value.waveform)
  );
}
