import { createStore, type StoreApi } from "zustand";
import type { DraftRecord } from "../../../model/unsent/drafts.ts";
import {
  ALL_MENTION,
  findMentionQuery,
  type MentionCandidate,
  type MentionQuery,
} from "../mentions/mentionCandidates.ts";
import { mentionEnd, mentionsAround, shiftMentions } from "../mentions/shiftMentions.ts";

const NO_TEXT: DraftRecord = { text: "", mentions: [] };

export interface TextRange {
  start: number;
  end: number;
}

interface WritingState {
  /** The new message. It waits untouched while an older one is edited. */
  draft: DraftRecord;
  edit?: DraftRecord;
  /** While the list of people is open. */
  query?: MentionQuery & { highlighted: number };
  /** Each new one asks the text area to take the focus and select this. */
  selection?: TextRange;
}

export type Writing = ReturnType<typeof createWriting>;

export const shownIn = ({ edit, draft }: WritingState): DraftRecord => edit ?? draft;

export const caretAt = (position: number): TextRange => ({ start: position, end: position });

export const selectionIn = (field: HTMLTextAreaElement | null): TextRange => ({
  start: field?.selectionStart ?? 0,
  end: field?.selectionEnd ?? 0,
});

/** With a person, what is put in begins with their mention. */
function replaced(
  record: DraftRecord,
  { start, end }: TextRange,
  insert: string,
  person?: MentionCandidate,
): DraftRecord {
  const mentions = mentionsAround(record.mentions, start, end, insert.length - (end - start));
  if (person) mentions.push({ userId: person.userId, displayName: person.displayName, position: start });
  return { ...record, text: record.text.slice(0, start) + insert + record.text.slice(end), mentions };
}

const mentionText = ({ displayName }: MentionCandidate) => `@${displayName} `;

function withoutLeadingMention(draft: DraftRecord, userId: string | undefined): DraftRecord {
  const mention = draft.mentions.find((one) => one.position === 0 && one.userId === userId);
  if (!mention || !draft.text.startsWith(mentionText(mention))) return draft;
  return replaced(draft, { start: 0, end: mentionEnd(mention) + 1 }, "");
}

/**
 * The text of one composer, the people mentioned in it, and all that changes them. A draft that comes back with its reply
 * begins with the mention of who is `repliedTo`.
 */
export function createWriting(draft: DraftRecord = NO_TEXT, repliedTo?: string) {
  const store: StoreApi<WritingState> = createStore(() => ({ draft }));

  const shown = () => shownIn(store.getState());
  function show(record: DraftRecord, rest?: Partial<WritingState>): void {
    const shownNow = record.text ? record : { ...NO_TEXT, markdown: record.markdown };
    store.setState({ [store.getState().edit ? "edit" : "draft"]: shownNow, query: undefined, ...rest });
  }

  return {
    store,
    shown,
    type(text: string, caret: number): void {
      const before = shown();
      const query = findMentionQuery(text, caret);
      const mentions = shiftMentions(before.mentions, before.text, text, caret);
      show({ ...before, text, mentions }, { query: query && { ...query, highlighted: 0 } });
    },
    replace: (range: TextRange, insert: string) => show(replaced(shown(), range, insert)),
    append(text: string): void {
      const { length } = shown().text;
      const blank = shown().text.trim() === "";
      show(replaced(shown(), { start: blank ? 0 : length, end: length }, blank ? text : `\n${text}`));
    },
    clear: () => show({ ...shown(), text: "" }),
    setMarkdown: (markdown: boolean) => show({ ...shown(), markdown }),
    /** In place of the draft at hand, and of an edit's words if there are others. */
    takeUp: (draft = NO_TEXT, edit = store.getState().edit) => store.setState({ draft, edit }),
    /** The user knows by now that words have come back. */
    forgetDeletion: () => store.setState(({ draft }) => ({ draft: { ...draft, targetDeleted: undefined } })),
    select: (selection = caretAt(shown().text.length)) => store.setState({ selection: { ...selection } }),

    highlight: (highlighted: number) => store.setState(({ query }) => ({ query: query && { ...query, highlighted } })),
    closeList: () => store.setState({ query: undefined }),
    pick(entry: MentionCandidate): void {
      const { query } = store.getState();
      if (!query) return;
      const range = { start: query.start, end: query.start + 1 + query.typed.length };
      const text = mentionText(entry);
      const record = replaced(shown(), range, text, entry === ALL_MENTION ? undefined : entry);
      show(record, { selection: caretAt(range.start + text.length) });
    },

    /** Without a text the edit ends, and the draft is back. Whoever is writing Markdown can do so in an edit too. */
    setEdit: (edit: DraftRecord | undefined) =>
      store.setState(({ draft }) => ({
        edit: edit && { ...edit, markdown: edit.markdown || draft.markdown },
        query: undefined,
      })),
    /** Puts the person who is answered in front of the draft, in place of the one who was answered before. */
    replyTo(person: MentionCandidate | undefined): void {
      const rest = withoutLeadingMention(withoutLeadingMention(store.getState().draft, repliedTo), person?.userId);
      repliedTo = person?.userId;
      const answer = person ? replaced(rest, caretAt(0), mentionText(person), person) : rest;
      store.setState({ draft: answer, query: undefined, ...(person && { selection: caretAt(answer.text.length) }) });
    },
  };
}
