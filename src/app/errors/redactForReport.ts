const REPLACEMENTS: readonly (readonly [RegExp, string])[] = [
  [/\bBearer\s+[\w.~+/=-]+/gi, "Bearer …"],
  // Access, refresh and log-in tokens of Synapse, then those of its separate authentication service.
  [/\b(syt_|syr_|syl_|mat_|mar_|mct_)[\w-]+/g, "$1…"],
  [/(access_token|token|password|key)=[^&\s"']+/gi, "$1=…"],
  [/@[\w.=/+-]+:[a-z0-9.-]+(?::\d+)?/gi, "@user"],
  [/![\w-]+:[a-z0-9.-]+/gi, "!room"],
  [/![\w-]{18,}/g, "!room"],
  [/\$[\w-]{20,}/g, "$$event"],
];

/** The signs of an ID as they stand in an address, encoded once or twice. */
const ENCODED_SIGN = /%(?:25)?(21|24|2B|2F|3A|3D|40)/gi;

const URL_IN_TEXT = /(?:blob:|https?:\/\/)[^\s)"']+/g;

/** Query and fragment go, and every long path segment: it may be an ID or a secret. */
function shortenUrl(url: string): string {
  return url.replace(/[?#].*$/, "").replace(/\/[^/]{24,}/g, "/…");
}

/** Takes out of a text what names a person, a chat or a message, or lets somebody in. */
export function redactForReport(text: string): string {
  const plain = text.replace(ENCODED_SIGN, (_, code: string) => String.fromCharCode(Number.parseInt(code, 16)));
  const redacted = REPLACEMENTS.reduce((rest, [pattern, mark]) => rest.replace(pattern, mark), plain);
  return redacted.replace(URL_IN_TEXT, shortenUrl);
}
