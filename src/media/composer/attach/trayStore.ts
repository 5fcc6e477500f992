import { createStore } from "zustand";
import { latestOf } from "../../../app/waiting/latest.ts";
import { type KeptFiles, keptFiles, makeWaitingFile, type WaitingFile } from "../../../model/unsent/keptFiles.ts";
import { readIntoMemory } from "../../../model/unsent/pickedFiles.ts";
import { onRecordElsewhere } from "../../../model/unsent/unsentRecords.ts";
import { exceedsKnownUploadLimit, learnUploadLimit } from "../../attachments/uploadLimit.ts";

interface TrayState {
  files: readonly WaitingFile[];
  /** The device is giving back those that an earlier page has kept. */
  reading: boolean;
}

export type Tray = ReturnType<typeof createTray>;

/** The files that go out with the next send of one composer. What the device has no room for lives as long as the page. */
function createTray(kept: KeptFiles) {
  const store = createStore<TrayState>(() => ({ files: [], reading: false }));
  /** Those that this page has seen on the device. */
  const known = new Set<string>();
  const readings = latestOf();

  const change = (next: (files: readonly WaitingFile[]) => readonly WaitingFile[]) =>
    store.setState(({ files }) => ({ files: next(files) }));
  const isWaiting = (id: string) => store.getState().files.some((one) => one.id === id);

  /** Finds what an earlier page has left, and what another tab has added or sent meanwhile. */
  async function takeUp(): Promise<void> {
    const onDevice = kept.standIns();
    const ids = new Set(onDevice.map(({ id }) => id));
    change((files) => files.filter(({ id }) => ids.has(id) || !known.has(id)));
    change((files) => [...onDevice.filter(({ id }) => !isWaiting(id)), ...files]);
    for (const id of ids) known.add(id);
    if (!store.getState().files.some(({ standIn }) => standIn)) return;
    const isLatest = readings.begin();
    store.setState({ reading: true });
    try {
      // A page that is busy starting can miss the answer.
      const found = new Map((await kept.read().catch(kept.read)).map((one) => [one.id, one]));
      change((files) => files.map((one) => (one.standIn && found.get(one.id)) || one));
    } catch (error) {
      console.warn("[tray] Couldn't read the waiting files:", error);
    } finally {
      if (isLatest()) store.setState({ reading: false });
    }
  }

  async function keep({ id, file: picked }: WaitingFile): Promise<void> {
    const reading = readIntoMemory(picked);
    const keeping = kept.add(id, reading, () => isWaiting(id));
    const file = await reading;
    change((files) => files.map((one) => (one.id === id ? { id, file } : one)));
    await keeping;
    if (kept.ids().includes(id)) known.add(id);
  }

  /** They are in the tray when this returns, so that a send right after it takes them along. */
  async function add(picked: readonly File[]): Promise<void> {
    const added = picked.filter((file) => !exceedsKnownUploadLimit(file)).map(makeWaitingFile);
    change((files) => [...files, ...added]);
    await Promise.all([...added.map(keep), removeTooLarge()]);
  }

  /** For those that were picked before the server had named its limit. */
  async function removeTooLarge(): Promise<void> {
    await learnUploadLimit();
    remove(store.getState().files.filter(({ file }) => exceedsKnownUploadLimit(file)));
  }

  function remove(gone: readonly WaitingFile[]): void {
    const ids = gone.map(({ id }) => id);
    if (ids.length === 0) return;
    change((files) => files.filter(({ id }) => !ids.includes(id)));
    kept.forget(ids);
  }

  return { store, takeUp, add, remove, forget: () => store.setState({ files: [] }) };
}

/** By user and draft. */
const trays = new Map<string, Tray>();

onRecordElsewhere("wyndlark_waiting_files", (draft) => void trays.get(draft)?.takeUp());

export function trayOf(userId: string, draftId: string): Tray {
  const key = `${userId}:${draftId}`;
  const tray = trays.get(key) ?? createTray(keptFiles(userId, draftId));
  if (!trays.has(key)) void tray.takeUp();
  trays.set(key, tray);
  return tray;
}

/** The device's copies go with all that is unsent. */
export function forgetTrays(): void {
  for (const tray of trays.values()) tray.forget();
  trays.clear();
}
