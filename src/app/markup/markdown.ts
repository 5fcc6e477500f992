import { Lexer, Parser, type Token } from "marked";
import { startClock, usualTimeLimit, watchTheClock } from "./markdownClock.ts";
import { WordKeepingHooks, WordKeepingRenderer, WordKeepingTokenizer } from "./markdownSyntax.ts";

interface Surroundings {
  inFile?: boolean;
  /** What the text is the beginning of. */
  whole?: string;
}

interface RenderedMarkdown {
  /** NOT safe to show: it goes through the sanitiser first. */
  html: string;
  /** Plain text says the same: there are only words, lines and addresses in it. */
  isPlain: boolean;
}

/** The text may be the beginning of another, `whole`, at whose end the addresses of its links can stand. */
export const markdownToHtml = (text: string, whole = text): string =>
  readMarkdown(text, usualTimeLimit(), { whole }).html;

/** People lay out their files with HTML. It takes as long as it takes: only for where it can be ended. */
export const markdownFileToHtml = (text: string): string => readMarkdown(text, Infinity, { inFile: true }).html;

/**
 * GitHub's Markdown, with single line breaks kept. Needs no page, so a worker can run it. Throws for a text that is built
 * to be slow, or takes longer than `timeLimitMs`.
 */
export function readMarkdown(
  text: string,
  timeLimitMs = usualTimeLimit(),
  { inFile = false, whole = text }: Surroundings = {},
): RenderedMarkdown {
  if (ENDLESS_BLANKS.test(text) || ENDLESS_MARKS.test(text) || countTableCells(text) > text.length + SPARE_CELLS) {
    throw new Error("This Markdown would take too long.");
  }
  // The first run compiles the renderer's patterns, which on a slow device would use up any text's time.
  if (!isWarm) for (const sample of [WARM_UP, `${WARM_UP}字`]) render(sample, sample, Infinity, inFile);
  isWarm = true;
  return render(text, whole, timeLimitMs, inFile);
}

let isWarm = false;
/** For a text with letters beyond Latin, browsers compile each pattern once more. */
const WARM_UP =
  "# a\n\n- **b:**c *d* _e_ ~~f~~ `g` [h](i.j) [k] <l> \\m https://n.o\n\n> p\n\n|q|\n|-|\n|`r`|\n\n```s\nt";

function render(text: string, whole: string, timeLimitMs: number, inFile: boolean): RenderedMarkdown {
  startClock(timeLimitMs);
  const tokenizer = new WordKeepingTokenizer(inFile);
  const lexer = new LineByLineLexer({ gfm: true, breaks: true, tokenizer, hooks: new WordKeepingHooks() });
  if (whole !== text) lexer.learnAddresses(whole);
  const tokens = lexer.lex(text);
  const renderer = new WordKeepingRenderer(lexer, tokenizer.usedNames);
  return { html: Parser.parse(tokens, { renderer }), isPlain: tokens.every(isPlainToken) };
}

const PLAIN_TOKENS = new Set(["text", "br", "space", "def"]);

function isPlainToken(token: Token): boolean {
  if (token.type === "paragraph") return token.tokens?.every(isPlainToken) ?? true;
  // A bare address stands there as it was written.
  return token.type === "link" ? token.raw === token.text : PLAIN_TOKENS.has(token.type);
}

/*
 * The clock can only be watched between two steps of the renderer. Four kinds of text make a single step last for seconds:
 * a long run of blanks, or of marks that each open a list or quote in the last one; a wide table of many short rows (each is
 * filled up with cells); and a huge paragraph.
 */
const ENDLESS_BLANKS = /(?:^|[^ \t])[ \t]{1000}/;
/** A rule may be that long. */
const ENDLESS_MARKS = /^[ \t]*(?!([-*_])(?:[ \t]*\1)*[ \t]*$)(?:(?:[-*+]|\d{1,9}[.)])[ \t]+|>[ \t]*){30}/m;
const SPARE_CELLS = 2000;
const PARAGRAPH_MAX_CHARS = 8000;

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

const DEFINITION = /^ {0,3}\[[^\]\n]+\]:/gm;

/** Reads a huge paragraph line by line, and leaves a huge line as it was written. */
class LineByLineLexer extends Lexer<string, string> {
  /** Of the links that the text defines. The first definition of a name counts. */
  learnAddresses(text: string): void {
    const { tokenizer } = this.options;
    for (const { index } of text.matchAll(DEFINITION)) {
      watchTheClock();
      const definition = tokenizer?.def(text.slice(index));
      if (definition) this.tokens.links[definition.tag] ??= definition;
    }
  }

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
