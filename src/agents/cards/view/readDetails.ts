/** With a language at most: a command right after the fence is a part of the code. */
const FENCED_DETAILS_PATTERN = /^```[ \t]*[\w+#.-]*[ \t]*\n([^]*?)\n?```\s*$/;
const SHORT_LINES = 3;
const SHORT_CHARS = 180;

/** Details that are one block of code, as a whole, are shown as they are; all others are Markdown. */
export function readDetails(markdown: string): { code?: string; long: boolean } {
  const inside = FENCED_DETAILS_PATTERN.exec(markdown)?.[1];
  // Else it is two blocks, with something between them.
  const code = inside?.includes("```") ? undefined : inside;
  const text = code ?? markdown;
  return { code, long: text.length > SHORT_CHARS || text.split("\n").length > SHORT_LINES };
}
