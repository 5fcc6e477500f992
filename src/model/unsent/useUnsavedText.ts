import { useEffect, useEffectEvent, useState } from "react";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { getDraft, onDraftElsewhere, saveDraft } from "./drafts.ts";

interface Writing {
  text: string;
  /** It was there when the page opened, or comes from another tab. */
  found: boolean;
  /** Which saved texts it may replace: the one it began from, and those that the user has seen or sent since. */
  known: readonly string[];
}

export interface UnsavedText {
  /** Nothing while none is being written. */
  writing: Writing | undefined;
  /** What the box shows: the text that is being written, or else the saved one. */
  text: string;
  /** Leaving it would lose something. */
  changed: boolean;
  /** Saved since by somebody else or on another device. Nothing may replace it before the user has seen it. */
  other: string | undefined;
  /** Whether what is being written may take the place of this text, which others may have saved since. */
  mayReplace: (saved: string) => boolean;
  /** How often the text was taken over from another tab: a box that holds its own begins anew then. */
  takenOver: number;
  write: (text: string | undefined) => void;
  /** The user has seen the other text, and goes on with their own. */
  keep: () => void;
  /** Call it when a save begins, and its answer after that. Whoever has gone on writing meanwhile stays at it. */
  beginSave: (text: string) => () => void;
}

/**
 * A text that is being written and that others can save too. It outlives its page, as a composer's does: whoever looks
 * something up in the chat in between goes on where they were.
 */
export function useUnsavedText(saved: string, draftId: string): UnsavedText {
  const me = useSessionStore((state) => state.userId) ?? "";
  const isSaved = (text: string) => text.trim() === saved.trim();
  const [writing, setWriting] = useState(readKept);
  const [takenOver, setTakenOver] = useState(0);
  const changed = writing !== undefined && !isSaved(writing.text);

  function readKept(): Writing | undefined {
    // Earlier versions didn't keep what a draft began from: it may replace nothing unseen.
    const { text = "", known = [""] } = getDraft(me, draftId) ?? {};
    return text && !isSaved(text) ? { text, found: true, known } : undefined;
  }

  const takeOver = useEffectEvent(() => {
    setWriting(readKept());
    setTakenOver((count) => count + 1);
  });
  useEffect(() => onDraftElsewhere(me, draftId, takeOver), [me, draftId]);

  function change(next: Writing | undefined): void {
    setWriting(next);
    const text = next && !isSaved(next.text) ? next.text : "";
    saveDraft(me, draftId, { text, mentions: [], known: next?.known });
  }

  function allow(text: string): void {
    if (writing) change({ ...writing, known: [...writing.known, text.trim()] });
  }

  const mayReplace = (text: string) => !writing || [writing.text.trim(), ...writing.known].includes(text.trim());

  return {
    writing,
    text: writing?.text ?? saved,
    changed,
    other: mayReplace(saved) ? undefined : saved,
    mayReplace,
    takenOver,
    write: (text) =>
      change(text === undefined ? undefined : { text, found: false, known: writing?.known ?? [saved.trim()] }),
    keep: () => allow(saved),
    beginSave(text) {
      allow(text);
      return () => {
        setWriting((now) => (now?.text === text ? undefined : now));
        if (getDraft(me, draftId)?.text === text) saveDraft(me, draftId, { text: "", mentions: [] });
      };
    },
  };
}
