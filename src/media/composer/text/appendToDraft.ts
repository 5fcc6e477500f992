import { type DraftRecord, getDraft, saveDraft } from "../../../model/unsent/drafts.ts";

type ChangeDraft = (change: (draft: DraftRecord) => DraftRecord, focus?: boolean) => void;

interface Returning extends Partial<Omit<DraftRecord, "text">> {
  /** The user has asked for it. Otherwise they may be writing somewhere else. */
  focus?: boolean;
}

/** The composers on screen. Each holds its text itself, and would write over a changed record at the next key. */
const openDrafts = new Map<string, ChangeDraft>();

const keyOf = (userId: string, draftId: string) => `${userId} ${draftId}`;

/** Puts a text under whatever is written in a composer, whether that is on screen or not. */
export function appendToDraft(
  userId: string,
  draftId: string,
  text: string,
  { focus, mentions = [], ...marks }: Returning = {},
): void {
  const extend = (draft: DraftRecord) => {
    const above = draft.text && `${draft.text}\n`;
    const moved = mentions.map((mention) => ({ ...mention, position: mention.position + above.length }));
    const markdown = draft.markdown || marks.markdown;
    return { ...draft, ...marks, markdown, text: above + text, mentions: [...draft.mentions, ...moved] };
  };
  const changeOpenDraft = openDrafts.get(keyOf(userId, draftId));
  if (changeOpenDraft) return changeOpenDraft(extend, focus);

  saveDraft(userId, draftId, extend(getDraft(userId, draftId) ?? { text: "", mentions: [] }));
}

/** Takes what is written in a composer out of it, whether that is on screen or not. */
export function takeDraft(userId: string, draftId: string): DraftRecord {
  const empty: DraftRecord = { text: "", mentions: [] };
  let taken = getDraft(userId, draftId) ?? empty;
  openDrafts.get(keyOf(userId, draftId))?.((draft) => {
    taken = draft;
    return empty;
  });
  saveDraft(userId, draftId, empty);
  return taken;
}

/** For a composer, as long as it is on screen. */
export function followDraft(userId: string, draftId: string, change: ChangeDraft): () => void {
  const key = keyOf(userId, draftId);
  openDrafts.set(key, change);
  return () => void openDrafts.delete(key);
}
