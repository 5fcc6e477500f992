const BINARY_TEST_BYTES = 8192;

/** No file says in which encoding it is. What isn't in UTF-8 comes from an older Windows, a Chinese or a Western one. */
export function decodeTextIfNotBinary(bytes: Uint8Array): string | null {
  if (bytes.subarray(0, BINARY_TEST_BYTES).includes(0)) return null;
  const utf8 = new TextDecoder();
  const text = utf8.decode(bytes, { stream: true });
  // The last character may have been cut off.
  if (isMostlyWhole(text)) return text + utf8.decode();
  return new TextDecoder(isMostlyChinese(bytes) ? "gb18030" : "windows-1252").decode(bytes);
}

/** A damaged file has lost a few characters. Read in a wrong encoding, it would lose most of them. */
function isMostlyWhole(text: string): boolean {
  let balance = 0;
  for (let at = 0; at < text.length; at += 1) {
    const code = text.charCodeAt(at);
    if (code > 0x7f) balance += code === 0xfffd ? -10 : 1;
  }
  return balance >= 0;
}

/**
 * In GB 18030 the common characters are two high bytes. Western letters stand alone, make rare characters, or are two within
 * a word.
 */
function isMostlyChinese(bytes: Uint8Array): boolean {
  let balance = 0;
  for (let at = 0; at < bytes.length; at += 1) {
    const [first, second] = [bytes[at] ?? 0, bytes[at + 1] ?? 0];
    if (first <= 0x7f) continue;
    const isCommon = first > 0xa0 && first < 0xd8 && second > 0xa0;
    balance += isCommon && !(isLatin(bytes[at - 1]) && isLatin(bytes[at + 2])) ? 1 : -1;
    at += 1;
  }
  return balance >= 0;
}

const isLatin = (byte = 0) => (byte | 0x20) >= 0x61 && (byte | 0x20) <= 0x7a;

/** A line break at the very end begins no further line. */
export function countTextLines(text: string): number {
  let breaks = 0;
  for (let at = text.indexOf("\n"); at >= 0; at = text.indexOf("\n", at + 1)) breaks += 1;
  return text.endsWith("\n") ? breaks : breaks + 1;
}
