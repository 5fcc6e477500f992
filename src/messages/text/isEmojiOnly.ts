export function isEmojiOnly(text: string): boolean {
  return text.trim() !== "" && !/[^\p{Emoji}\s]/u.test(text);
}
