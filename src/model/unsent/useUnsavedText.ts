import { useState } from "react";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { getDraft, saveDraft } from "./drafts.ts";

interface Writing {
  text: string;
  /** It was there when the page opened. */
  found: boolean;
  /** Which saved texts it may replace: the one it began from, and those that the user has seen or sent since. */
  known: readonly string[];
}

export interface UnsavedText {
  /** Nothing while none is being written. */
  writing: Writing | undefined;
  /** Saved since by somebody else or on another device. Nothing may replace it before the user has seen it. */
  other: string | undefined;
  write: (text: string | undefined) => void;
  /** The user has seen the other text, and goes on with their own. */
  keep: () => void;
  /** Call it when a save begins, and its answer after that. Whoever has gone on writing meanwhile stays at it. */
  beginSave: (text: string) => () => void;
}

/**
 * A text that is being written and that others can save too. With a draft ID it outlives its page, as a composer's does:
 * whoever looks something up in the chat in between goes on where they were.
 */
export function useUnsavedText(saved: string, draftId?: string): UnsavedText {
  const me = useSessionStore((state) => state.userId) ?? "";
  const isSaved = (text: string) => text.trim() === saved.trim();
  const [writing, setWriting] = useState<Writing | undefined>(() => {
    // Earlier versions didn't keep what a draft began from: it may replace nothing unseen.
    const { text = "", known = [""] } = (draftId && getDraft(me, draftId)) || {};
    return text && !isSaved(text) ? { text, found: true, known } : undefined;
  });
  const isOther = writing && !isSaved(writing.text) && !writing.known.includes(saved.trim());

  function change(next: Writing | undefined): void {
    setWriting(next);
    const text = next && !isSaved(next.text) ? next.text : "";
    if (draftId) saveDraft(me, draftId, { text, mentions: [], known: next?.known });
  }

  function allow(text: string): void {
    if (writing) change({ ...writing, known: [...writing.known, text.trim()] });
  }

  return {
    writing,
    other: isOther ? saved : undefined,
    write: (text) =>
      change(text === undefined ? undefined : { text, found: false, known: writing?.known ?? [saved.trim()] }),
    keep: () => allow(saved),
    beginSave(text) {
      allow(text);
      return () => {
        setWriting((now) => (now?.text === text ? undefined : now));
        if (draftId && getDraft(me, draftId)?.text === text) saveDraft(me, draftId, { text: "", mentions: [] });
      };
    },
  };
}
