const BLOCK_LINES = 1000;
const BLOCK_CHARS = 16_000;

/** A piece of a long text that is small enough to be laid out within a frame or two. */
export interface TextBlock {
  text: string;
  /** The number of the line in which it begins. */
  firstLine: number;
  lines: number;
  /** It begins in the middle of a line that was too long for one block. */
  continues: boolean;
}

/** Joined, the blocks give the text again. They end with a line wherever one ends in time. */
export function cutIntoBlocks(text: string): TextBlock[] {
  const blocks: TextBlock[] = [];
  let firstLine = 1;
  let start = 0;
  do {
    const window = text.slice(start, start + BLOCK_CHARS);
    let end = 0;
    let breaks = 0;
    for (let at = window.indexOf("\n"); at >= 0 && breaks < BLOCK_LINES; at = window.indexOf("\n", end)) {
      end = at + 1;
      breaks += 1;
    }
    const isLast = start + window.length === text.length && breaks < BLOCK_LINES;
    if (isLast) end = window.length;
    else if (breaks === 0) end = /[\uD800-\uDBFF]$/.test(window) ? window.length - 1 : window.length;

    const piece = window.slice(0, end);
    const lines = piece.endsWith("\n") ? breaks : breaks + 1;
    blocks.push({ text: piece, firstLine, lines, continues: start > 0 && text[start - 1] !== "\n" });
    firstLine += breaks;
    start += end;
  } while (start < text.length);
  return blocks;
}

/** The highlighter's markup of a whole text, cut where its blocks end. A colour that spans a cut is opened again. */
export function cutMarkup(markup: string, blocks: readonly TextBlock[]): string[] {
  const pieces: string[] = [];
  const open: string[] = [];
  let piece = "";
  let left = blocks[0]?.text.length ?? 0;

  function add(part: string, length: number): void {
    piece += part;
    left -= length;
    if (left > 0) return;
    pieces.push(piece + "</span>".repeat(open.length));
    piece = open.join("");
    left = blocks[pieces.length]?.text.length ?? Infinity;
  }

  for (const [part] of markup.matchAll(/<[^>]*>|&\w+;|[^<&]+/g)) {
    if (part.startsWith("<")) {
      if (part.startsWith("</")) open.pop();
      else open.push(part);
      piece += part;
    } else if (part.startsWith("&")) {
      add(part, 1);
    } else {
      for (let at = 0; at < part.length;) {
        const words = part.slice(at, at + left);
        at += words.length;
        // Read as markup, a lone carriage return would become a line of its own.
        add(words.replaceAll("\r", "&#13;"), words.length);
      }
    }
  }
  return pieces;
}
