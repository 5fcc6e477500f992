const BINARY_TEST_BYTES = 8192;

/** What isn't in UTF-8 comes from a Chinese Windows, as a rule. */
export function decodeTextIfNotBinary(bytes: Uint8Array): string | null {
  if (bytes.subarray(0, BINARY_TEST_BYTES).includes(0)) return null;
  return new TextDecoder(isUtf8(bytes) ? "utf-8" : "gb18030").decode(bytes);
}

/** A file may have been cut off in the middle of its last character. */
function isUtf8(bytes: Uint8Array): boolean {
  try {
    new TextDecoder("utf-8", { fatal: true }).decode(bytes, { stream: true });
    return true;
  } catch {
    return false;
  }
}

/** A line break at the very end begins no further line. */
export function countTextLines(text: string): number {
  let breaks = 0;
  for (let at = text.indexOf("\n"); at >= 0; at = text.indexOf("\n", at + 1)) breaks += 1;
  return text.endsWith("\n") ? breaks : breaks + 1;
}
