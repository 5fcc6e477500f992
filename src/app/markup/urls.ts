interface UrlMatch {
  url: string;
  start: number;
  end: number;
}

/** Chinese has no spaces: its punctuation is what ends an address. */
const CJK_URL_STOPS = "，。！？；：、（）【】《》〈〉「」『』“”‘’…—～｜";
const URL_PATTERN = new RegExp(`https?://[^\\s<>"${CJK_URL_STOPS}]+`, "g");
const TAIL_PUNCTUATION = new Set(`.,;:!?'"*_~`);

/** The web addresses in a text, each without the punctuation of the sentence around it. */
export function findUrls(text: string): UrlMatch[] {
  return [...text.matchAll(URL_PATTERN)].flatMap(({ 0: candidate, index: start }) => {
    const url = trimUrlTail(candidate);
    return url.length > url.indexOf("//") + 2 ? [{ url, start, end: start + url.length }] : [];
  });
}

/** Takes off closing punctuation, and closing brackets that the address didn't open. */
function trimUrlTail(candidate: string): string {
  const count = (character: string) => candidate.split(character).length;
  const unopened = new Map([
    [")", count(")") - count("(")],
    ["]", count("]") - count("[")],
  ]);
  let end = candidate.length;
  for (; end > 0; end--) {
    const last = candidate.charAt(end - 1);
    const spare = unopened.get(last) ?? 0;
    if (spare > 0) unopened.set(last, spare - 1);
    else if (!TAIL_PUNCTUATION.has(last)) break;
  }
  return candidate.slice(0, end);
}
