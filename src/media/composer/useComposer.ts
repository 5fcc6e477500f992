import { useEffect, useEffectEvent, useId, useImperativeHandle, useRef, useState } from "react";
import { useStore } from "zustand";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import {
  addWaitingAttachments,
  removeWaitingAttachments,
  useWaitingAttachments,
  type WaitingAttachmentItem,
} from "./attach/trayStore.ts";
import type { MessageComposerProps } from "./composerProps.ts";
import { IS_COARSE_POINTER } from "./enterKey.ts";
import { type FormatKind, formatSelection } from "./format/formatSelection.ts";
import { composeMessage } from "./text/composeMessage.ts";
import { isInMarkdown } from "./text/editableText.ts";
import { useWriting } from "./text/useWriting.ts";
import { caretAt, selectionIn, shownIn } from "./text/writing.ts";

export type Composer = ReturnType<typeof useComposer>;

/** The message that is being put together, and what the controls of a composer do to it. */
export function useComposer(props: MessageComposerProps) {
  const { roomId, draftId = roomId, keepDraft, disabled, covered, editingEvent, attachRef, onSend } = props;
  const userId = useSessionStore((session) => session.userId) ?? "";
  const field = useRef<HTMLTextAreaElement>(null);
  const writing = useWriting(userId, props, field);
  const blank = useStore(writing.store, (state) => shownIn(state).text.trim() === "");
  const targetDeleted = useStore(writing.store, ({ draft }) => draft.targetDeleted === true);
  const [markdownChosen, setMarkdownMode] = useState(false);
  const markdownMode = markdownChosen || (editingEvent ? isInMarkdown(editingEvent) : false);

  const ownId = useId();
  const trayKey = `${userId}:${keepDraft ? draftId : ownId}`;
  const inTray = useWaitingAttachments(trayKey);
  const waiting = editingEvent ? [] : inTray;
  const takesFiles = !editingEvent && !disabled;

  const selection = () => selectionIn(field.current);

  /** On a phone that would bring the keyboard up. */
  function focusOnDesktop(): void {
    if (!IS_COARSE_POINTER) field.current?.focus();
  }

  const takeLostFocus = useEffectEvent(() => {
    if (document.activeElement === document.body) focusOnDesktop();
  });
  // With a cover goes whatever had the focus in it.
  useEffect(() => (covered ? takeLostFocus : undefined), [covered]);

  function addFiles(files: File[]): void {
    if (!takesFiles || files.length === 0) return;
    void addWaitingAttachments(trayKey, files);
    focusOnDesktop();
  }

  function removeFile(item: WaitingAttachmentItem): void {
    removeWaitingAttachments(trayKey, [item]);
    focusOnDesktop();
  }

  function applyFormat(kind: FormatKind): void {
    const range = selection();
    const { text, caret } = formatSelection(kind, writing.shown().text.slice(range.start, range.end));
    writing.replace(range, text);
    writing.select(caretAt(range.start + caret));
    setMarkdownMode(true);
  }

  function submit(): void {
    const written = writing.shown();
    const text = written.text.trim() ? composeMessage(written, markdownMode) : undefined;
    if (disabled || (!text && waiting.length === 0)) return;
    try {
      onSend({ files: waiting.map(({ file }) => file), text });
    } catch (error) {
      console.error("[MessageComposer] Failed to hand the message over:", error);
      return;
    }
    writing.clear();
    removeWaitingAttachments(trayKey, waiting);
    field.current?.focus();
  }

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
    takesFiles,
    markdownMode,
    toggleMarkdown: () => setMarkdownMode(!markdownMode),
    selection,
    focusOnDesktop,
    addFiles,
    removeFile,
    applyFormat,
    submit,
  };
}
