/** What may not follow a name after an "@": more of a word, or the rest of an address. */
export const NAME_END = String.raw`(?![\w-]|[:.][\w-])`;

const EVERYONE = new RegExp(String.raw`(?:^|\s)@(?:all|room)(?!@)${NAME_END}`, "i");
const QUOTING_TAG = /^<(\/?)(mx-reply|blockquote|pre|code)[\s>]/i;
const ENTITIES: Record<string, string> = { lt: "<", gt: ">", quot: '"', "#39": "'", amp: "&" };

/** Whether a text calls on the whole room. In HTML, what is quoted or code doesn't count. */
export function mentionsEveryone(text: string, isHtml = false): boolean {
  return EVERYONE.test(isHtml ? ownWords(text) : text);
}

/** In one pass, however deep the quotes are nested: a closing tag takes back all that came since its opening one. */
function ownWords(html: string): string {
  const words: string[] = [];
  const openedAt = new Map<string, number[]>();
  for (const [index, piece] of html.split(/(<[^<>]*>)/).entries()) {
    const isTag = index % 2 === 1;
    const [, closes, name] = (isTag && QUOTING_TAG.exec(piece.toLowerCase())) || [];
    if (name) {
      const places = openedAt.get(name) ?? [];
      openedAt.set(name, places);
      if (closes) words.length = Math.min(words.length, places.pop() ?? Infinity);
      else places.push(words.length);
    }
    words.push(isTag ? " " : piece);
  }
  return words.join("").replace(/&(lt|gt|quot|#39|amp);/g, (whole, entity: string) => ENTITIES[entity] ?? whole);
}
