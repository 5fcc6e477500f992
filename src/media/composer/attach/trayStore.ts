import { create } from "zustand";
import { exceedsUploadLimit } from "../../attachments/uploadLimit.ts";

export interface WaitingAttachmentItem {
  id: string;
  file: File;
}

const NO_FILES: readonly WaitingAttachmentItem[] = [];

/** The files that go out with the next send, by user and draft. They outlast a composer, but not the page. */
const useTrayStore = create<{ trays: ReadonlyMap<string, readonly WaitingAttachmentItem[]> }>(() => ({
  trays: new Map(),
}));

let added = 0;
let reading = Promise.resolve();

export const useWaitingAttachments = (key: string) => useTrayStore(({ trays }) => trays.get(key) ?? NO_FILES);

function changeTray(
  key: string,
  change: (items: readonly WaitingAttachmentItem[]) => readonly WaitingAttachmentItem[],
) {
  const trays = new Map(useTrayStore.getState().trays);
  const items = change(trays.get(key) ?? NO_FILES);
  if (items.length > 0) trays.set(key, items);
  else trays.delete(key);
  useTrayStore.setState({ trays });
}

/** In the order in which they were put there, also when a large one takes longer to read than the next. */
export function addWaitingAttachments(key: string, files: readonly File[]): Promise<void> {
  reading = reading.then(async () => {
    for (const picked of files) {
      if (await exceedsUploadLimit(picked)) continue;
      const file = await readIntoMemory(picked);
      added += 1;
      changeTray(key, (items) => [...items, { id: `waiting-${added}`, file }]);
    }
  });
  return reading;
}

export function removeWaitingAttachments(key: string, gone: readonly WaitingAttachmentItem[]): void {
  if (gone.length > 0) changeTray(key, (items) => items.filter((item) => !gone.includes(item)));
}

export function forgetWaitingAttachments(): void {
  useTrayStore.setState({ trays: new Map() });
}

/** A phone takes a picked file back after a while. One that can't be read now fails when it is sent, and says so there. */
async function readIntoMemory(file: File): Promise<File> {
  try {
    return new File([await file.arrayBuffer()], file.name, { type: file.type, lastModified: file.lastModified });
  } catch {
    return file;
  }
}
