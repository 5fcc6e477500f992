export type FormatKind = "bold" | "italic" | "inline-code" | "code-block" | "bullet-list";

const MARKS: Record<FormatKind, [before: string, after: string]> = {
  bold: ["**", "**"],
  italic: ["_", "_"],
  "inline-code": ["`", "`"],
  "code-block": ["\n```\n", "\n```\n"],
  "bullet-list": ["- ", ""],
};

/** What takes the place of the selection, and how far into it the caret goes: between the marks when nothing is there. */
export function formatSelection(kind: FormatKind, selected: string): { text: string; caret: number } {
  const [before, after] = MARKS[kind];
  const text = before + (kind === "bullet-list" ? selected.replaceAll("\n", "\n- ") : selected) + after;
  return { text, caret: selected ? text.length : before.length };
}
