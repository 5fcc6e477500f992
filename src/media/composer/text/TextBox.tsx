import { type ComponentProps, type KeyboardEvent, type RefObject, useId, useLayoutEffect } from "react";
import { useStore } from "zustand";
import { useCloseOnBack } from "../../../app/native/useCloseOnBack.ts";
import { IS_COARSE_POINTER, isComposingKey, isSendKey, useEnterKeyStore, withEnterHint } from "../enterKey.ts";
import { MentionList } from "../mentions/MentionList.tsx";
import { useMentionEntries } from "../mentions/useMentionEntries.ts";
import { shownIn, type Writing } from "./writing.ts";

/** More than fills the box at its greatest height. */
const SIZING_CHARS = 4000;

interface TextBoxProps extends Pick<ComponentProps<"textarea">, "disabled" | "onFocus" | "onPaste"> {
  ref: RefObject<HTMLTextAreaElement | null>;
  writing: Writing;
  roomId: string;
  placeholder: string;
  quiet?: boolean;
  onSubmit(): void;
}

/** The text area and its list of people: all that a key press draws anew. */
export function TextBox({ ref, writing, roomId, placeholder, quiet, onSubmit, ...rest }: TextBoxProps) {
  const state = useStore(writing.store);
  const { query, selection } = state;
  const { text } = shownIn(state);
  const mode = useEnterKeyStore((enterKey) => enterKey.mode);
  const entries = useMentionEntries(roomId, query?.typed);
  const highlighted = Math.min(query?.highlighted ?? 0, entries.length - 1);
  const chosen = entries[highlighted];
  const listId = useId();
  // A chat can take a moment to open. Whoever writes into a search field by then must not end up in here.
  const writesElsewhere = document.activeElement instanceof HTMLInputElement;
  useCloseOnBack(chosen !== undefined, () => writing.closeList());

  useLayoutEffect(() => {
    // In a text that comes back, a browser puts the caret first.
    const end = ref.current?.value.length ?? 0;
    ref.current?.setSelectionRange(end, end);
  }, [ref]);

  useLayoutEffect(() => {
    if (!selection) return;
    ref.current?.focus();
    ref.current?.setSelectionRange(selection.start, selection.end);
  }, [ref, selection]);

  function handleComposerKey(event: KeyboardEvent): void {
    if (isComposingKey(event.nativeEvent)) return;
    if (chosen && event.key === "ArrowDown") writing.highlight(Math.min(highlighted + 1, entries.length - 1));
    else if (chosen && event.key === "ArrowUp") writing.highlight(Math.max(highlighted - 1, 0));
    else if (chosen && event.key === "Enter") writing.pick(chosen);
    else if (chosen && event.key === "Escape") writing.closeList();
    else if (!isSendKey(event.nativeEvent, mode)) return;
    // Held a moment too long after an edit, the key would send the draft that comes back.
    else if (!event.repeat) onSubmit();
    event.preventDefault();
    event.stopPropagation();
  }

  return (
    <>
      <div className="text" data-text={text.trim() && text.slice(0, SIZING_CHARS)}>
        <textarea
          {...rest}
          ref={ref}
          rows={1}
          dir="auto"
          value={text}
          placeholder={withEnterHint(placeholder, mode)}
          aria-label={placeholder}
          aria-controls={chosen && listId}
          aria-activedescendant={chosen && `${listId}-${highlighted}`}
          autoFocus={!quiet && !IS_COARSE_POINTER && !writesElsewhere}
          enterKeyHint={IS_COARSE_POINTER ? "enter" : "send"}
          onChange={({ target }) => writing.type(target.value, target.selectionStart)}
          onKeyDown={handleComposerKey}
          data-testid="input-message"
        />
      </div>
      {chosen && <MentionList id={listId} entries={entries} highlighted={highlighted} onPick={writing.pick} />}
    </>
  );
}
