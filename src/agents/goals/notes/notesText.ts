import { escapeHtml } from "../../../app/markup/escapeHtml.ts";
import { MESSAGE_PERMALINK_PATTERN, permalinkEventId } from "../messages/messagePermalink.ts";

/** Stands behind a chip that ends a text, so that the caret has a place there. It is no part of the text. */
export const ZERO_WIDTH_SPACE = "\u200B";

export interface ChipLink {
  /** As it was written. */
  link: string;
  eventId: string;
}

/**
 * A text as the notes box holds it: an empty chip for each permalink to a message of the room, and the links in the
 * same order. Their parts can hold anything, so they are set on the chips as values and never become markup.
 */
export function notesTextToHtml(text: string, roomId: string): { html: string; links: ChipLink[] } {
  const links: ChipLink[] = [];
  let html = "";
  let at = 0;
  for (const match of text.matchAll(MESSAGE_PERMALINK_PATTERN)) {
    const eventId = permalinkEventId(match, roomId);
    if (!eventId) continue;
    html += `${textToHtml(text.slice(at, match.index))}<span class="note-chip" contenteditable="false"></span>`;
    links.push({ link: match[0], eventId });
    at = match.index + match[0].length;
  }
  const rest = text.slice(at);
  return { html: html + (links.length > 0 && !rest ? ZERO_WIDTH_SPACE : textToHtml(rest)), links };
}

const textToHtml = (text: string): string => escapeHtml(text).replaceAll("\n", "<br>");

/** The text of the box. Browsers keep a line break at its very end that shows nothing. */
export function readNotesText(box: Element): string {
  return noteNodeToText(box).replace(/\n$/, "");
}

/** Chips become their permalinks again. */
export function noteNodeToText(node: Node): string {
  let text = "";
  let isAfterLink = false;

  function add(piece: string): void {
    // Typed right behind a chip, a word would become part of the link.
    if (isAfterLink && piece && !/^[?.,;:!'"]*(?:[^!-~]|\)|$)/.test(piece)) text += " ";
    if (piece) isAfterLink = false;
    text += piece;
  }

  function walk(from: Node): void {
    for (const [index, child] of [...from.childNodes].entries()) {
      const name = child.nodeName;
      if ((name === "DIV" || name === "P") && index > 0) add("\n");
      if (child instanceof Text) {
        add(child.data.replaceAll("\u00A0", " ").replaceAll(ZERO_WIDTH_SPACE, ""));
      } else if (child instanceof HTMLElement && child.dataset.link) {
        add(child.dataset.link);
        isAfterLink = true;
      } else if (name === "BR") {
        add("\n");
      } else {
        walk(child);
      }
    }
  }

  walk(node);
  return text;
}
