import { type DraftRecord, getDraft, saveDraft } from "../../../model/unsent/drafts.ts";

type ChangeDraft = (change: (draft: DraftRecord) => DraftRecord, focus?: boolean) => void;

interface Returning extends Pick<DraftRecord, "targetDeleted"> {
  /** The user has asked for it. Otherwise they may be writing somewhere else. */
  focus?: boolean;
}

/** The composers on screen. Each holds its text itself, and would write over a changed record at the next key. */
const openDrafts = new Map<string, ChangeDraft>();
/** Drafts that the device had no room for, until their composer opens. */
const unkeptDrafts = new Map<string, DraftRecord>();

const keyOf = (userId: string, draftId: string) => `${userId} ${draftId}`;

/** Puts a text under whatever is written in a composer, whether that is on screen or not. */
export function appendToDraft(
  userId: string,
  draftId: string,
  text: string,
  { focus, ...marks }: Returning = {},
): void {
  const key = keyOf(userId, draftId);
  const extend = (draft: DraftRecord) => ({ ...draft, ...marks, text: draft.text ? `${draft.text}\n${text}` : text });
  const changeOpenDraft = openDrafts.get(key);
  if (changeOpenDraft) return changeOpenDraft(extend, focus);

  const draft = extend(unkeptDrafts.get(key) ?? getDraft(userId, draftId) ?? { text: "", mentions: [] });
  saveDraft(userId, draftId, draft);
  if (getDraft(userId, draftId)?.text === draft.text) unkeptDrafts.delete(key);
  else unkeptDrafts.set(key, draft);
}

/** For a composer, as long as it is on screen. */
export function followDraft(userId: string, draftId: string, change: ChangeDraft): () => void {
  const key = keyOf(userId, draftId);
  const unkept = unkeptDrafts.get(key);
  if (unkept) change(() => unkept);
  unkeptDrafts.delete(key);
  openDrafts.set(key, change);
  return () => void openDrafts.delete(key);
}
