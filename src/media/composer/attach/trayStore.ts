import { create } from "zustand";
import { isSilenced } from "../../../app/client/dropClient.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { isRecord } from "../../../app/values/isRecord.ts";
import { oneAfterAnother } from "../../../app/waiting/oneAfterAnother.ts";
import { withUnsentAttachmentStore } from "../../../model/unsent/attachmentDatabase.ts";
import { readIntoMemory } from "../../../model/unsent/pickedFiles.ts";
import { storable } from "../../../model/unsent/unsentAttachments.ts";
import { exceedsKnownUploadLimit, learnUploadLimit } from "../../attachments/uploadLimit.ts";

export interface WaitingAttachmentItem {
  id: string;
  file: File;
}

const NO_FILES: readonly WaitingAttachmentItem[] = [];

/**
 * The files that go out with the next send, by user and draft. They outlast a composer, but not the page, unless that
 * hands them over: they follow the client from tab to tab, as the drafts do.
 */
const useTrayStore = create<{ trays: ReadonlyMap<string, readonly WaitingAttachmentItem[]> }>(() => ({
  trays: new Map(),
}));

let added = 0;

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

function makeItem(file: File): WaitingAttachmentItem {
  added += 1;
  return { id: `waiting-${added}`, file };
}

/** They are in the tray when this returns, so that a send right after it takes them along. */
export async function addWaitingAttachments(key: string, files: readonly File[]): Promise<void> {
  const items = files.filter((file) => !exceedsKnownUploadLimit(file)).map(makeItem);
  changeTray(key, (waiting) => [...waiting, ...items]);
  await Promise.all([moveIntoMemory(key, items), removeTooLarge(key)]);
}

async function moveIntoMemory(key: string, items: readonly WaitingAttachmentItem[]): Promise<void> {
  await Promise.all(
    items.map(async ({ id, file: picked }) => {
      const file = await readIntoMemory(picked);
      changeTray(key, (waiting) => waiting.map((item) => (item.id === id ? { id, file } : item)));
    }),
  );
}

/** For those that were picked before the server had named its limit. */
async function removeTooLarge(key: string): Promise<void> {
  await learnUploadLimit();
  changeTray(key, (waiting) => waiting.filter(({ file }) => !exceedsKnownUploadLimit(file)));
}

export function removeWaitingAttachments(key: string, gone: readonly WaitingAttachmentItem[]): void {
  const ids = new Set(gone.map(({ id }) => id));
  if (ids.size > 0) changeTray(key, (items) => items.filter(({ id }) => !ids.has(id)));
}

export function forgetWaitingAttachments(): void {
  useTrayStore.setState({ trays: new Map() });
}

/** Stands among the files that wait to be sent, and goes with them when the session ends. */
const HAND_OVER_ID = "trays";

/** The user may go on to a third tab before this one has taken over what the first had. */
const inTurn = oneAfterAnother();

useSessionStore.subscribe(({ clientReady, isLoggedIn }, before) => {
  if (!clientReady || before.clientReady || !isLoggedIn || isSilenced()) return;
  inTurn(HAND_OVER_ID, takeTraysOver).catch((error: unknown) =>
    console.warn("[trayStore] Couldn't take the waiting files over:", error),
  );
});

/** To the tab that runs the client next. It may be this one again. */
export const handTraysOver = (): Promise<void> => inTurn(HAND_OVER_ID, putTraysAway);

async function putTraysAway(): Promise<void> {
  const { trays } = useTrayStore.getState();
  const items = [...trays].flatMap(([key, tray]) => tray.map(({ file }) => ({ key, file })));
  if (items.length === 0) return;
  const files = await Promise.all(
    items.map(async ({ key, file }) => ({ key, name: file.name, type: file.type, data: await storable(file) })),
  );
  await withUnsentAttachmentStore("readwrite", (store) => store.put({ txnId: HAND_OVER_ID, files }));
  for (const [key, tray] of trays) removeWaitingAttachments(key, tray);
}

async function takeTraysOver(): Promise<void> {
  const record: unknown = await withUnsentAttachmentStore("readonly", (store) => store.get(HAND_OVER_ID));
  if (!isRecord(record) || !Array.isArray(record.files)) return;
  for (const { key, name, type, data } of record.files.filter(isRecord)) {
    if (!(data instanceof ArrayBuffer || data instanceof Blob)) continue;
    // Into memory: the record goes.
    const item = makeItem(await readIntoMemory(new File([data], String(name), { type: String(type) })));
    changeTray(String(key), (items) => [...items, item]);
  }
  await withUnsentAttachmentStore("readwrite", (store) => store.delete(HAND_OVER_ID));
}
