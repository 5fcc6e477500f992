import { Lexer, Marked, type Token } from "marked";

interface RenderedMarkdown {
  /** NOT safe to show: it goes through the sanitiser first. */
  html: string;
  /** Plain text says the same: there are only words, lines and addresses in it, or tags that somebody typed. */
  isPlain: boolean;
}

export const markdownToHtml = (text: string, timeLimitMs?: number): string => readMarkdown(text, timeLimitMs).html;

/**
 * GitHub's Markdown, with single line breaks kept. Needs no page, so a worker can run it. Throws for a text that is built
 * to be slow, or takes longer than `timeLimitMs`.
 */
export function readMarkdown(text: string, timeLimitMs = 250): RenderedMarkdown {
  if (ENDLESS_BLANKS.test(text) || countTableCells(text) > text.length + SPARE_CELLS) {
    throw new Error("This Markdown would take too long.");
  }
  // The first run compiles the renderer's patterns, which on a slow device would use up any text's time.
  if (deadline === 0) render(WARM_UP, Infinity);
  return render(text, timeLimitMs);
}

const WARM_UP = "# a\n\n- **b** _c_ ~~d~~ `e` [f](g) <h>\n\n> i\n\n|j|\n|-|";

function render(text: string, timeLimitMs: number): RenderedMarkdown {
  deadline = performance.now() + timeLimitMs;
  const tokens = new LineByLineLexer(renderer.defaults).lex(text);
  return { html: renderer.parser(tokens), isPlain: tokens.every(isPlainToken) };
}

const PLAIN_TOKENS = new Set(["text", "br", "space", "html", "def"]);

function isPlainToken(token: Token): boolean {
  if (token.type === "paragraph") return token.tokens?.every(isPlainToken) ?? true;
  // A bare address stands there as it was written.
  return token.type === "link" ? token.raw === token.text : PLAIN_TOKENS.has(token.type);
}

/*
 * The clock can only be watched between two steps of the renderer. Three kinds of text make a single step last for
 * seconds: a long run of blanks, a wide table of many short rows (each is filled up with cells), and a huge paragraph.
 */
const ENDLESS_BLANKS = /(?:^|[^ \t])[ \t]{1000}/;
const SPARE_CELLS = 2000;
const PARAGRAPH_MAX_CHARS = 8000;

let deadline = 0;

/** Asked before each block and each piece of a line. "False" lets the renderer go on in its own way. */
function watchTheClock(): false {
  if (performance.now() > deadline) throw new Error("This Markdown takes too long.");
  return false;
}

const renderer = new Marked<string, string>({
  gfm: true,
  breaks: true,
  tokenizer: { space: watchTheClock, escape: watchTheClock },
  // One long address, defined once, can be used thousands of times.
  renderer: { link: watchTheClock, image: watchTheClock },
});

/** At most: every line from the rule under a table's head to the next blank line may be a row. */
function countTableCells(text: string): number {
  let cells = 0;
  let columns = 0;
  for (const line of text.split(/\r\n?|\n/)) {
    if (/^ *$/.test(line)) columns = 0;
    else if (line.includes("-") && /^[\s>|:*+\d.)-]+$/.test(line))
      columns = Math.max(columns, line.split("|").length - 1);
    cells += columns;
  }
  return cells;
}

/** Reads a huge paragraph line by line, and leaves a huge line as it was written. */
class LineByLineLexer extends Lexer {
  override inlineTokens(source: string, tokens: Token[] = []): Token[] {
    if (source.length <= PARAGRAPH_MAX_CHARS) return super.inlineTokens(source, tokens);
    for (const [index, line] of source.split("\n").entries()) {
      if (index > 0) tokens.push({ type: "br", raw: "\n" });
      if (line.length > PARAGRAPH_MAX_CHARS) tokens.push({ type: "text", raw: line, text: line });
      else super.inlineTokens(line, tokens);
    }
    return tokens;
  }
}
