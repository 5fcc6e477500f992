import { isRecord } from "../../app/values/isRecord.ts";
import { oneAfterAnother } from "../../app/waiting/oneAfterAnother.ts";
import { withUnsentAttachmentStore } from "./attachmentDatabase.ts";
import { readIntoMemory } from "./pickedFiles.ts";
import { storable } from "./unsentAttachments.ts";
import { readUnsentRecord, removeUnsentRecord, writeUnsentRecord } from "./unsentRecords.ts";

/** A file that the user has picked and not sent yet. */
export interface WaitingFile {
  id: string;
  file: File;
  /** Empty, and only called like it, until the device has given the file back. */
  standIn?: boolean;
}

/** Says what there is on the device, and is changed at once. The bytes lie among the files that are on their way. */
interface FileNote {
  id: string;
  name: string;
  type: string;
}

const KIND = "wyndlark_waiting_files";

/** What is thrown away must not come back with a write that was on its way. */
const inTurn = oneAfterAnother();

const runNext = (job: () => Promise<unknown>): Promise<void> =>
  inTurn(KIND, job).then(
    () => {},
    (error: unknown) => console.warn("[keptFiles] Couldn't change the kept files:", error),
  );

let made = 0;

/** Also another than any that an earlier page has given. */
export function makeWaitingFile(file: File): WaitingFile {
  made += 1;
  return { id: `${Date.now()}.${made}`, file };
}

/** Settles once the device has all that it was given so far. */
export const allFilesKept = (): Promise<void> => runNext(async () => {});

export type KeptFiles = ReturnType<typeof keptFiles>;

/** The device's copy of the files that wait with a draft. */
export function keptFiles(userId: string, draftId: string) {
  function readNotes(): FileNote[] {
    const notes = readUnsentRecord(KIND, userId, draftId);
    return Array.isArray(notes) ? notes.filter(isFileNote) : [];
  }

  const drop = (id: string) => withUnsentAttachmentStore("readwrite", (store) => store.delete([userId, draftId, id]));

  return {
    ids: () => readNotes().map(({ id }) => id),

    standIns: (): WaitingFile[] =>
      readNotes().map(({ id, name, type }) => ({ id, file: new File([], name, { type }), standIn: true })),

    /** Keeps a file as soon as it is read, as long as it is wanted. */
    async add(id: string, reading: Promise<File>, isWanted: () => boolean): Promise<void> {
      await runNext(async () => {
        const file = await reading;
        const record = { txnId: [userId, draftId, id], id, data: await storable(file) };
        if (!isWanted()) return;
        await withUnsentAttachmentStore("readwrite", (store) => store.put(record));
        const notes = [...readNotes(), { id, name: file.name, type: file.type }];
        if (!isWanted() || !writeUnsentRecord(KIND, userId, draftId, notes)) await drop(id);
      });
    },

    /** In the order in which they were added. */
    async read(): Promise<WaitingFile[]> {
      const records: unknown[] = await withUnsentAttachmentStore("readonly", (store) =>
        store.getAll(IDBKeyRange.bound([userId, draftId, ""], [userId, draftId, []])),
      );
      const found = new Map(records.filter(isRecord).map(({ id, data }) => [id, data]));
      return await Promise.all(
        readNotes().flatMap(({ id, name, type }) => {
          const data = found.get(id);
          if (!(data instanceof ArrayBuffer || data instanceof Blob)) return [];
          // Into memory: the record goes with the send.
          return readIntoMemory(new File([data], name, { type })).then((file) => ({ id, file }));
        }),
      );
    },

    forget(ids: readonly string[]): void {
      const left = readNotes().filter(({ id }) => !ids.includes(id));
      if (left.length > 0) writeUnsentRecord(KIND, userId, draftId, left);
      else removeUnsentRecord(KIND, userId, draftId);
      for (const id of ids) {
        void runNext(() => drop(id));
      }
    },
  };
}

function isFileNote(value: unknown): value is FileNote {
  return isRecord(value) && [value.id, value.name, value.type].every((part) => typeof part === "string");
}
