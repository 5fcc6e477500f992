import { fillNoteChips, followNoteChips } from "./noteChips.ts";
import { noteNodeToText, notesTextToHtml, readNotesText, ZERO_WIDTH_SPACE } from "./notesText.ts";

interface NotesBoxOptions {
  roomId: string;
  /** What it holds at first. */
  text: string;
  focused: boolean;
  onChange(text: string): void;
}

export interface NotesBox {
  /** Puts the chip of a message where the caret is, or was last. */
  cite(permalink: string): void;
  close(): void;
}

/** Makes an empty element that can be edited a box for notes. */
export function openNotesBox(box: HTMLElement, { roomId, text, focused, onChange }: NotesBoxOptions): NotesBox {
  const closing = new AbortController();
  const { signal } = closing;
  let lastPlace: Range | undefined;

  const { html, links } = notesTextToHtml(text, roomId);
  // A break at the very end shows only when another follows.
  box.innerHTML = text.endsWith("\n") ? `${html}<br>` : html;
  fillNoteChips(box, links);
  followNoteChips(box, roomId, signal);
  box.toggleAttribute("data-empty", !text);
  if (focused) {
    box.focus();
    putCaretAtEnd(box);
  }

  /** By the browser's own command, which the user can undo. It also tells of the change. */
  function insert(added: string, before = "", after = ""): void {
    const made = notesTextToHtml(added, roomId);
    document.execCommand("insertHTML", false, before + made.html + after);
    fillNoteChips(box, made.links);
    report();
  }

  function report(): void {
    followNoteChips(box, roomId, signal);
    const now = readNotesText(box);
    box.toggleAttribute("data-empty", !now);
    onChange(now);
  }

  function paste(event: ClipboardEvent): void {
    event.preventDefault();
    const pasted = event.clipboardData?.getData("text/plain").replace(/\r\n?/g, "\n");
    if (pasted) insert(pasted);
  }

  function rememberPlace(): void {
    const selected = selection();
    const range = selected?.rangeCount ? selected.getRangeAt(0) : undefined;
    if (range && box.contains(range.commonAncestorContainer)) lastPlace = range.cloneRange();
  }

  box.addEventListener("input", report, { signal });
  box.addEventListener("beforeinput", edit, { signal });
  box.addEventListener("paste", paste, { signal });
  box.addEventListener("copy", copy, { signal });
  box.addEventListener("cut", copy, { signal });
  document.addEventListener("selectionchange", rememberPlace, { signal });

  return {
    cite(permalink) {
      const place = lastPlace;
      box.focus();
      if (place && box.contains(place.commonAncestorContainer)) {
        selection()?.removeAllRanges();
        selection()?.addRange(place);
      } else {
        putCaretAtEnd(box);
      }
      const now = selection()?.getRangeAt(0);
      insert(permalink, now && /\S$/.test(textBefore(box, now)) ? " " : "", "&nbsp;");
    },
    close: () => closing.abort(),
  };
}

const selection = () => document.getSelection();

function putCaretAtEnd(box: HTMLElement): void {
  selection()?.selectAllChildren(box);
  selection()?.collapseToEnd();
}

/** Chips leave as their links, so that they are chips again wherever they are pasted. */
function copy(event: ClipboardEvent): void {
  const selected = selection();
  if (!selected || selected.isCollapsed) return;
  event.preventDefault();
  event.clipboardData?.setData("text/plain", noteNodeToText(selected.getRangeAt(0).cloneContents()));
  if (event.type === "cut") document.execCommand("delete");
}

function edit(event: InputEvent): void {
  if (event.inputType === "insertParagraph") {
    event.preventDefault();
    document.execCommand("insertLineBreak");
  } else if (event.inputType === "deleteContentBackward" && selectHiddenSpace()) {
    event.preventDefault();
    document.execCommand("delete");
  } else if (event.inputType.startsWith("format") || event.inputType === "insertFromDrop") {
    // Notes are plain text.
    event.preventDefault();
  }
}

function textBefore(box: HTMLElement, { startContainer, startOffset }: Range): string {
  const range = document.createRange();
  range.selectNodeContents(box);
  range.setEnd(startContainer, startOffset);
  return noteNodeToText(range.cloneContents());
}

/** One Backspace takes the space behind a chip that nobody sees, and the chip with it. */
function selectHiddenSpace(): boolean {
  const { anchorNode: node, anchorOffset: offset, isCollapsed } = selection() ?? {};
  if (!isCollapsed || !(node instanceof Text) || !offset || node.data[offset - 1] !== ZERO_WIDTH_SPACE) return false;
  const range = document.createRange();
  range.setStart(node, offset - 1);
  range.setEnd(node, offset);
  const before = node.previousSibling;
  if (offset === 1 && before instanceof HTMLElement && before.dataset.link) range.setStartBefore(before);
  selection()?.removeAllRanges();
  selection()?.addRange(range);
  return true;
}
