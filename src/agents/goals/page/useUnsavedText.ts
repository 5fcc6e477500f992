import { useState } from "react";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { getDraft, saveDraft } from "../../../model/unsent/drafts.ts";

interface Writing {
  text: string;
  /** It was there when the page opened. */
  found: boolean;
}

/**
 * A text that is being written on a goal's page; nothing while none is. It outlives the page, as a composer's does:
 * whoever looks something up in the chat in between goes on where they were.
 */
export function useUnsavedText(
  draftId: string,
  saved: string,
): {
  writing: Writing | undefined;
  write: (text: string | undefined) => void;
  /** After a text has been saved. Whoever has gone on writing meanwhile stays at it. */
  finish: (saved: string) => void;
} {
  const me = useSessionStore((state) => state.userId) ?? "";
  const isSaved = (text: string) => text.trim() === saved;
  const [writing, setWriting] = useState<Writing | undefined>(() => {
    const { text = "" } = getDraft(me, draftId) ?? {};
    return text && !isSaved(text) ? { text, found: true } : undefined;
  });

  function write(text: string | undefined): void {
    setWriting(text === undefined ? undefined : { text, found: false });
    saveDraft(me, draftId, { text: text === undefined || isSaved(text) ? "" : text, mentions: [] });
  }

  function finish(text: string): void {
    setWriting((now) => (now?.text === text ? undefined : now));
    if (getDraft(me, draftId)?.text === text) saveDraft(me, draftId, { text: "", mentions: [] });
  }

  return { writing, write, finish };
}
