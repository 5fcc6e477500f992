const BINARY_TEST_BYTES = 8192;

export function decodeTextIfNotBinary(bytes: Uint8Array): string | null {
  return bytes.subarray(0, BINARY_TEST_BYTES).includes(0) ? null : new TextDecoder().decode(bytes);
}

/** A line break at the very end begins no further line. */
export function countTextLines(text: string): number {
  let breaks = 0;
  for (let at = text.indexOf("\n"); at >= 0; at = text.indexOf("\n", at + 1)) breaks += 1;
  return text.endsWith("\n") ? breaks : breaks + 1;
}
