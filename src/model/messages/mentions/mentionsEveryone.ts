/** What may not follow a name after an "@": more of a word, or the rest of an address. */
export const NAME_END = String.raw`(?![\w-]|[:.][\w-])`;

const EVERYONE = new RegExp(String.raw`(?:^|\s)@(?:all|room)(?!@)${NAME_END}`, "i");
const QUOTING_TAGS = /<(\/?)(mx-reply|blockquote|pre|code)(?:\s[^<>]*)?>/gi;
const ENTITIES: Record<string, string> = { lt: "<", gt: ">", quot: '"', "#39": "'", amp: "&" };

/** Whether a text calls on the whole room. In HTML, what is quoted or code doesn't count. */
export function mentionsEveryone(text: string, isHtml = false): boolean {
  return EVERYONE.test(isHtml ? ownWords(text) : text);
}

/** In one pass, however deep the quotes are nested: a closing tag takes back all that came since its opening one. */
function ownWords(html: string): string {
  const words: string[] = [];
  const openedAt = new Map<string, number[]>();
  let end = 0;
  // Ten thousand tags fit into a message, and asking for all matches at once takes five times as long.
  for (let tag = QUOTING_TAGS.exec(html); tag; tag = QUOTING_TAGS.exec(html)) {
    const [whole, closes, name = ""] = tag;
    words.push(html.slice(end, tag.index));
    end = tag.index + whole.length;
    const places = openedAt.get(name.toLowerCase()) ?? [];
    openedAt.set(name.toLowerCase(), places);
    if (closes) words.length = Math.min(words.length, places.pop() ?? Infinity);
    else places.push(words.length);
  }
  words.push(html.slice(end));
  return words
    .join(" ")
    .replace(/<[^<>]*>/g, " ")
    .replace(/&(lt|gt|quot|#39|amp);/g, (whole, entity: string) => ENTITIES[entity] ?? whole);
}
