/*
 * Joins the text of a composer with the files waiting beside it and hands both to the host as one
 * message. Text changes go through the writing, files through the tray, and both stores feed the
 * values returned for rendering. Sending may take two steps: if kept files are still missing, the
 * request is remembered and carried out once they are there.
 */
import { useEffect, useEffectEvent, useImperativeHandle, useLayoutEffect, useRef, useState } from "react";
import { useStore } from "zustand";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import type { WaitingFile } from "../../model/unsent/keptFiles.ts";
import { trayOf } from "./attach/trayStore.ts";
import type { MessageComposerProps } from "./composerProps.ts";
import { IS_COARSE_POINTER } from "./enterKey.ts";
import { type FormatKind, formatSelection } from "./format/formatSelection.ts";
import { standReady } from "./lastUsed.ts";
import { composeMessage } from "./text/composeMessage.ts";
import { useWriting } from "./text/useWriting.ts";
import { caretAt, selectionIn, shownIn } from "./text/writing.ts";

export type Composer = ReturnType<typeof useComposer>;

/** The message that is being put together, and what the controls of a composer do to it. */
export function useComposer(props: MessageComposerProps) {
  const { roomId, draftId = roomId, disabled, editingEvent, attachRef, onSend } = props;
  const userId = useSessionStore((session) => session.userId) ?? "";
  const field = useRef<HTMLTextAreaElement>(null);
  const writing = useWriting(userId, props, field);
  const blank = useStore(writing.store, (state) => shownIn(state).text.trim() === "");
  const targetDeleted = useStore(writing.store, ({ draft }) => draft.targetDeleted === true);
  const markdownMode = useStore(writing.store, (state) => shownIn(state).markdown === true);

  const [tray] = useState(() => trayOf(userId, draftId));
  const { files: inTray, reading } = useStore(tray.store);
  // During an edit the files stay in the tray but count as none, so they neither go out with the
  // edit nor hold it up.
  const waiting = editingEvent || disabled ? [] : inTray;
  const takesFiles = !editingEvent;
  /** The device hasn't given back all files that an earlier page has kept. The text doesn't go without them. */
  const incomplete = waiting.some(({ standIn }) => standIn);
  // Set when the user asks to send while files are missing. Nothing on screen depends on it, so a
  // ref will do.
  const sendsOnceComplete = useRef(false);

  const selection = () => selectionIn(field.current);

  /** On a phone that would bring the keyboard up. */
  function focusOnDesktop(): void {
    if (!IS_COARSE_POINTER) field.current?.focus();
  }

  const takeFocus = useEffectEvent(focusOnDesktop);
  useLayoutEffect(() => standReady(draftId, () => takeFocus()), [draftId]);

  function addFiles(files: File[]): void {
    if (!takesFiles || files.length === 0) return;
    void tray.add(files);
    focusOnDesktop();
  }

  function removeFile(file: WaitingFile): void {
    tray.remove([file]);
    focusOnDesktop();
  }

  function applyFormat(kind: FormatKind): void {
    // Read before the text is replaced, since the new caret is counted from the old start of the
    // selection.
    const range = selection();
    const { text, caret } = formatSelection(kind, writing.shown().text.slice(range.start, range.end));
    writing.replace(range, text);
    writing.select(caretAt(range.start + caret));
    writing.setMarkdown(true);
  }

  function submit(): void {
    sendsOnceComplete.current = incomplete;
    // A read that is already running isn't started twice.
    if (incomplete && !reading) void tray.takeUp();
    if (incomplete) return;
    const written = writing.shown();
    const text = written.text.trim() ? composeMessage(written) : undefined;
    if (disabled || (!text && waiting.length === 0)) return;
    // The host gets the message before anything is cleared, so if it throws, text and files are
    // still there for another try.
    try {
      onSend({ files: waiting.map(({ file }) => file), text });
    } catch (error) {
      console.error("[MessageComposer] Failed to hand the message over:", error);
      return;
    }
    writing.clear();
    // Only what was handed over leaves the tray. After an edit that is nothing, and the files
    // reappear with the draft.
    tray.remove(waiting);
    field.current?.focus();
  }

  const goOn = useEffectEvent(() => {
    if (!sendsOnceComplete.current) return;
    // Dropped whatever comes next: if reading ended with files still missing, or an edit has
    // begun, a later change must not send the message unasked.
    sendsOnceComplete.current = false;
    if (!incomplete && !editingEvent) submit();
  });
  useEffect(() => {
    if (!incomplete || !reading) goOn();
  }, [incomplete, reading]);

  useImperativeHandle(attachRef, () => (files, text) => {
    addFiles(files);
    if (text?.trim()) writing.append(text);
  });

  return {
    writing,
    field,
    blank,
    targetDeleted,
    waiting,
    /** They stay with their text until they are read or removed. */
    filesMissing: incomplete && !reading,
    takesFiles,
    markdownMode,
    toggleMarkdown: () => writing.setMarkdown(!markdownMode),
    selection,
    focusOnDesktop,
    addFiles,
    removeFile,
    applyFormat,
    submit,
  };
}
