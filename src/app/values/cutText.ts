/** The first characters of a text. Never half an emoji, which can be neither stored nor sent. */
export function cutText(text: string, length: number): string {
  return text.slice(0, length).replace(/[\uD800-\uDBFF]$/, "");
}

/** A text that shows that it was cut. */
export function clipText(text: string, length: number): string {
  return text.length > length ? `${cutText(text, length - 1)}…` : text;
}
