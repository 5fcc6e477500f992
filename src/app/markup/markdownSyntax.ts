import { Hooks, type Lexer, type Links, Renderer, Tokenizer, type Tokens } from "marked";
import { watchTheClock } from "./markdownClock.ts";
import { ADDRESS, LANGUAGE, withoutMarksInWords } from "./markdownWords.ts";

/*
 * GitHub's Markdown, except where it hides or changes words: somebody may be about to allow what they read here. What isn't
 * surely meant as a mark stays in the text.
 */

/** Any other word in angle brackets is part of what a message says. */
const MESSAGE_TAG = /^<(?:br *\/?|\/?su[bp])>/i;

/** Agents put these around a key, a label or a log. A closing tag within code ends nothing. */
const AROUND_WORDS = /^<(kbd|[biu]|summary)>((?:`[^`\n]*`|(?!<\1>)[^`\n])*?)<\/\1>/i;
const AROUND_LINES = /^<\/?details>(?=(?:<summary>.*<\/summary>)?[ \t]*(?:\n|$))\s*/i;

/** In files, people also lay out their text with HTML. */
export const LAYOUT_TAG =
  /^<\/?(?:a|b|blockquote|br|caption|center|code|dd|del|details|div|dl|dt|em|figcaption|figure|font|h[1-6]|hr|i|img|ins|kbd|li|ol|p|picture|pre|s|small|source|span|strike|strong|su[bp]|summary|table|tbody|td|tfoot|th|thead|tr|u|ul)(?:\s(?:"[^"<>]*"|'[^'<>]*'|[^"'<>])*)?\/?>/i;

const ADDRESS_IN_BRACKETS = /^<(?:https?:\/\/|mailto:|[^<>:]+@)/i;

/** A backslash before a letter is no mark. There it is part of a path or a pattern, as are those that follow in it. */
const REST_OF_PATH = /^(?:\\(?:[!-~\p{L}\p{N}]|(?=\s|$))|[\p{L}\p{N}_.:$%~+#@(){}|,;=/?-])+/u;
const PATH_STEP = /\\[\p{L}\p{N}]/u;

const CHINESE = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\u3000-\u303F\uFF00-\uFFEF]/u;

/** Chinese has no spaces, so a mark between a punctuation and a letter can be meant either way there. */
const MARK_AFTER_SIGN = /(?![*~_])([\p{P}\p{S}])(\*+|~~)(?=([\p{L}\p{N}]))/gu;

/** `**Note:**text`: the marks around a label belong together. */
const LABEL_END = /((?:^|\s)\*\*[^\s*][^*\n]*)[\p{Pe}\p{Pf}:.!?"](?=\*\*[\p{L}\p{N}])/gu;

/** `a*b + c*d`: nobody begins and ends a mark within words. */
const WORD_END = /[\p{L}\p{N})\]}]/u;
const LETTER = /[\p{L}\p{N}]/u;
const STAR_IN_WORD = /^\*+[^*]+\*+[\p{L}\p{N}(]/u;
const PATH_BETWEEN_STARS = /^\*+\/[^\s*，。；：、]+\*+(?![*/])/;

/** Stands for a bar within code, which ends no cell. */
const CODE_BAR = "\uFFFE";
const CODE = /(`+)(?!`)[^]*?[^`]\1(?!`)/g;
/** Looking for code in a longer line can take seconds. */
const ROW_MAX_CHARS = 4000;
const TABLE_HEAD = /^.*\n[ \t|:-]+(?:\n|$)/;

export class WordKeepingTokenizer extends Tokenizer<string, string> {
  /** The names of the definitions that a link of the text leads to. */
  readonly usedNames = new Set<string>();
  readonly #tag: RegExp;
  /** What follows the opening tags that were left out, from their closing ones on. */
  readonly #closings = new Set<string>();

  constructor(inFile: boolean) {
    super();
    this.#tag = inFile ? LAYOUT_TAG : MESSAGE_TAG;
  }

  override space(source: string): Tokens.Space | undefined {
    watchTheClock();
    return super.space(source);
  }

  /** Code may begin right after the fence. */
  override fences(source: string): Tokens.Code | undefined {
    const token = super.fences(source);
    if (!token || LANGUAGE.test(token.lang ?? "")) return token;
    const [, firstLine = ""] = /^ *[`~]+[ \t]*([^\n]*)/.exec(source) ?? [];
    return { ...token, lang: "", text: token.text ? `${firstLine}\n${token.text}` : firstLine };
  }

  override html(source: string): Tokens.HTML | undefined {
    return this.#tag === LAYOUT_TAG && LAYOUT_TAG.test(source.trimStart()) ? super.html(source) : undefined;
  }

  override tag(source: string): Tokens.Tag | undefined {
    if (!source.startsWith("<")) return undefined;
    const spareChars = this.#tag === MESSAGE_TAG ? this.#spareTagChars(source) : 0;
    if (!spareChars && !this.#tag.test(source)) return undefined;
    const token = super.tag(source);
    // Else whatever follows a <code> would go unescaped.
    this.lexer.state.inRawBlock = false;
    return token && spareChars ? { ...token, raw: source.slice(0, spareChars), text: "" } : token;
  }

  /** The length of a tag that is there for the layout alone. */
  #spareTagChars(source: string): number {
    const [lineTag = ""] = AROUND_LINES.exec(source) ?? [];
    if (lineTag) return lineTag.length;
    if (this.#closings.delete(source)) return source.indexOf(">") + 1;
    const [, name = "", words = ""] = AROUND_WORDS.exec(source) ?? [];
    if (!name) return 0;
    const chars = name.length + "<>".length;
    this.#closings.add(source.slice(chars + words.length));
    return chars;
  }

  override reflink(source: string, links: Links): Tokens.Link | Tokens.Image | Tokens.Text | undefined {
    let name = "";
    const addresses = new Proxy(links, {
      get(all, key) {
        name = String(key);
        return ADDRESS.test(all[name]?.href ?? "") ? all[name] : undefined;
      },
    });
    const token = super.reflink(source, addresses);
    if (token && token.type !== "text") this.usedNames.add(name);
    return token;
  }

  override link(source: string): Tokens.Link | Tokens.Image | undefined {
    const { state } = this.lexer;
    const { linkEmitted } = state;
    const token = super.link(source);
    // Without words there is nothing to see of a link, nor of a picture from elsewhere.
    const shows = token && (token.text.trim() || token.href.startsWith("mxc:") || this.#tag === LAYOUT_TAG);
    if (!token || (shows && ADDRESS.test(token.href))) return token;
    state.linkEmitted = linkEmitted;
    return undefined;
  }

  override autolink(source: string): Tokens.Link | undefined {
    return ADDRESS_IN_BRACKETS.test(source) ? super.autolink(source) : undefined;
  }

  override escape(source: string): Tokens.Escape | undefined {
    watchTheClock();
    if (!source.startsWith("\\")) return undefined;
    const [path = ""] = REST_OF_PATH.exec(source) ?? [];
    return PATH_STEP.test(path) ? { type: "escape", raw: path, text: path } : super.escape(source);
  }

  override del(source: string, masked: string, before?: string): Tokens.Del | undefined {
    return source.startsWith("~~") ? super.del(source, masked, before) : undefined;
  }

  override emStrong(source: string, masked: string, before = ""): Tokens.Em | Tokens.Strong | undefined {
    const [mark] = source;
    if (mark !== "*" && mark !== "_") return undefined;
    let start = masked.length - source.length;
    if (masked[start] !== mark) return undefined;
    if (mark === "_") return super.emStrong(source, masked, before);

    while (masked[start - 1] === mark) start -= 1;
    const [, marks = "", next = ""] = /^(\*+)([^]?)/u.exec(source) ?? [];
    const [last = ""] = /[^]$/u.exec(masked.slice(Math.max(0, start - 2), start)) ?? [];
    const isPattern =
      /[,;)\]}]/.test(next) || (next === "/" && !PATH_BETWEEN_STARS.test(source)) || (marks === "*" && last === ".");
    if (isPattern) return undefined;
    if (marks !== "*" && (CHINESE.test(last) || CHINESE.test(next))) return super.emStrong(source, masked, "");
    if (WORD_END.test(before || last) && STAR_IN_WORD.test(masked.slice(start))) return undefined;
    // The lexer knows no letter before the mark when that ends a path.
    return super.emStrong(source, masked, before || (LETTER.exec(last)?.[0] ?? ""));
  }

  /** A bar within code ends no cell, and what a row has beyond the table's head stays. */
  override table(source: string): Tokens.Table | undefined {
    if (!TABLE_HEAD.test(source)) return super.table(source);
    const end = /\n *\n/.exec(source)?.index ?? source.length;
    const lines = source.slice(0, end).split("\n").map(withoutCodeBars);
    const { inlineQueue } = this.lexer;
    const queued = inlineQueue.length;
    const token = super.table(lines.join("\n") + source.slice(end));
    if (!token) return undefined;

    const rows = token.rows.map((cells, index) => {
      const spare = cellsOf(lines[index + 2] ?? "")
        .slice(cells.length)
        .filter(Boolean);
      return [
        ...cells,
        ...spare.map((text) => ({ text, tokens: this.lexer.inline(text), header: false, align: null })),
      ];
    });
    for (const cell of inlineQueue.slice(queued)) cell.src = cell.src.replaceAll(CODE_BAR, "|");
    return { ...token, rows, raw: source.slice(0, token.raw.length) };
  }
}

function withoutCodeBars(line: string): string {
  watchTheClock();
  if (line.length > ROW_MAX_CHARS) return line;
  return line.replace(CODE, (code) => code.replace(/\\?\|/g, (bar) => (bar === "|" ? CODE_BAR : bar)));
}

function cellsOf(row: string): string[] {
  const inside = row.trim().replace(/^\|/, "");
  const cells = inside.replace(/\\.|\|/g, (sign) => (sign === "|" ? "\n" : sign)).split("\n");
  return cells.map((cell) => cell.trim().replaceAll("\\|", "|"));
}

export class WordKeepingHooks extends Hooks<string, string> {
  /** What the tokenizer looks for closing marks in. Each sign keeps its place. */
  override emStrongMask(masked: string): string {
    return withoutMarksInWords(masked)
      .replace(LABEL_END, "$1a")
      .replace(MARK_AFTER_SIGN, (found, sign: string, marks: string, next: string) =>
        CHINESE.test(sign) || CHINESE.test(next) ? "字".repeat(sign.length) + marks : found,
      );
  }
}

export class WordKeepingRenderer extends Renderer<string, string> {
  readonly #lexer: Lexer<string, string>;
  readonly #usedNames: ReadonlySet<string>;

  constructor(lexer: Lexer<string, string>, usedNames: ReadonlySet<string>) {
    super();
    this.#lexer = lexer;
    this.#usedNames = usedNames;
  }

  /** `[Tests]: passed` looks like the address of a link. Only what a link leads to may be hidden. */
  override def({ tag, href, raw }: Tokens.Def): string {
    const { links } = this.#lexer.tokens;
    if (this.#usedNames.has(tag) && links[tag]?.href === href) return "";
    // Else it would be a link to itself.
    if (!this.#usedNames.has(tag)) delete links[tag];
    return `<p>${this.parser.parseInline(this.#lexer.inlineTokens(raw))}</p>\n`;
  }

  /** Nothing is left of a line with a tag alone. */
  override paragraph(token: Tokens.Paragraph): string {
    const words = this.parser.parseInline(token.tokens);
    return words && `<p>${words}</p>\n`;
  }

  override html({ text }: Tokens.HTML | Tokens.Tag): string {
    return text.replaceAll("<", (sign, at: number) => (LAYOUT_TAG.test(text.slice(at)) ? sign : "&lt;"));
  }

  /** One address, defined once, can be used thousands of times. */
  override link(token: Tokens.Link): string {
    watchTheClock();
    return super.link({ ...token, title: null }) + this.#titleOf(token);
  }

  override image(token: Tokens.Image): string {
    watchTheClock();
    return super.image({ ...token, title: null }) + this.#titleOf(token);
  }

  #titleOf({ title }: Tokens.Link | Tokens.Image): string {
    return title ? ` (${this.text({ type: "text", raw: title, text: title })})` : "";
  }

  /** Numbers stay as they were written, unless each is the same: then they are to be counted. */
  override list(token: Tokens.List): string {
    const numbers = token.items.map(({ raw }) => Number.parseInt(raw, 10));
    if (!token.ordered || numbers.every((number) => number === numbers[0])) return super.list(token);
    let html = "";
    let first = 0;
    for (const [index, number] of numbers.entries()) {
      if (numbers[index + 1] === number + 1) continue;
      html += super.list({ ...token, start: numbers[first] ?? 1, items: token.items.slice(first, index + 1) });
      first = index + 1;
    }
    return html;
  }
}
