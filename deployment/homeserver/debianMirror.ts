/**
 * Picks a Debian mirror out of the texts of apt's source files. They are parsed into sources in
 * the order given, and the first source that passes the checks on type, component, suite, key and
 * address wins; if none does, the result is undefined.
 */
export interface DebianMirror {
  uri: string;
  /** The keyring file that the machine checks this mirror with. */
  keyring?: string;
}

interface AptSource {
  types: string[];
  uris: string[];
  suites: string[];
  components: string[];
  signedBy?: string;
}

/** The mirror of the Debian archive that this machine itself installs from; no security updates, no third party. */
export function debianMirror(sourceFiles: string[]): DebianMirror | undefined {
  for (const source of sourceFiles.flatMap(readSources)) {
    const uri = source.uris.find((candidate) => /debian/i.test(candidate) && !/security/i.test(candidate));
    // One suite without a dash is enough: "bookworm bookworm-updates" passes, "bookworm-updates"
    // alone doesn't. A source that states no key passes too.
    const isArchive =
      source.types.includes("deb") &&
      source.components.includes("main") &&
      source.suites.some((suite) => !suite.includes("-")) &&
      (source.signedBy === undefined || source.signedBy.includes("debian-archive"));
    if (uri && isArchive) return { uri, keyring: source.signedBy };
  }
  return undefined;
}

/** Reads both forms that apt knows: one source a line, and paragraphs of fields. */
function readSources(text: string): AptSource[] {
  const sources: AptSource[] = [];
  // Remarks go first, together with their line ends: an empty line left behind would cut a
  // paragraph in two.
  for (const paragraph of text.replaceAll(/^#.*\n?/gm, "").split(/\n\s*\n/)) {
    const fields = readFields(paragraph);
    if (fields.has("uris")) {
      if (fields.get("enabled") === "no") continue;
      sources.push({
        types: words(fields.get("types")),
        uris: words(fields.get("uris")),
        suites: words(fields.get("suites")),
        components: words(fields.get("components")),
        signedBy: fields.get("signed-by"),
      });
      continue;
    }
    for (const line of paragraph.split("\n")) {
      // Groups are type, options, address, suite and components; the last stops at "#", so "main
      // contrib # ours" yields two components.
      const parts = /^\s*(deb(?:-src)?)\s+(?:\[([^\]]*)\]\s*)?(\S+)\s+(\S+)([^#]*)/.exec(line);
      if (!parts) continue;
      const [, type = "", options = "", uri = "", suite = "", components] = parts;
      const signedBy = /(?:^|\s)signed-by=(\S+)/.exec(options)?.[1];
      sources.push({ types: [type], uris: [uri], suites: [suite], components: words(components), signedBy });
    }
  }
  return sources;
}

function readFields(paragraph: string): Map<string, string> {
  // A line that starts with a blank continues the field above, so it is joined to it before fields
  // are matched.
  const unfolded = paragraph.replaceAll(/\n[ \t]+/g, " ");
  return new Map(
    [...unfolded.matchAll(/^([A-Za-z-]+):[ \t]*(.*)$/gm)].map(([, name = "", value = ""]) => [
      name.toLowerCase(),
      value.trim(),
    ]),
  );
}

function words(text = ""): string[] {
  // Without the filter, an empty text or blanks at either end would yield empty words.
  return text.split(/\s+/).filter(Boolean);
}
