import { type DraftRecord, getDraft, saveDraft } from "../../../model/unsent/drafts.ts";

type ChangeDraft = (change: (draft: DraftRecord) => DraftRecord, focus?: boolean) => void;

interface Returning extends Partial<Omit<DraftRecord, "text">> {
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
  { focus, mentions = [], ...marks }: Returning = {},
): void {
  const key = keyOf(userId, draftId);
  const extend = (draft: DraftRecord) => {
    const above = draft.text && `${draft.text}\n`;
    const moved = mentions.map((mention) => ({ ...mention, position: mention.position + above.length }));
    const markdown = draft.markdown || marks.markdown;
    return { ...draft, ...marks, markdown, text: above + text, mentions: [...draft.mentions, ...moved] };
  };
  const changeOpenDraft = openDrafts.get(key);
  if (changeOpenDraft) return changeOpenDraft(extend, focus);

  const draft = extend(unkeptDrafts.get(key) ?? getDraft(userId, draftId) ?? { text: "", mentions: [] });
  saveDraft(userId, draftId, draft);
  if (getDraft(userId, draftId)?.text === draft.text) unkeptDrafts.delete(key);
  else unkeptDrafts.set(key, draft);
}

/** Takes what is written in a composer out of it, whether that is on screen or not. */
export function takeDraft(userId: string, draftId: string): DraftRecord {
  const key = keyOf(userId, draftId);
  const empty: DraftRecord = { text: "", mentions: [] };
  let taken = unkeptDrafts.get(key) ?? getDraft(userId, draftId) ?? empty;
  unkeptDrafts.delete(key);
  openDrafts.get(key)?.((draft) => {
    taken = draft;
    return empty;
  });
  saveDraft(userId, draftId, empty);
  return taken;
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
