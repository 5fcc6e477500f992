import { escapeRegExp } from "../values/escapeRegExp.ts";

interface HighlightMatchesProps {
  text: string;
  query: string;
}

/** A text with what the user searched for marked in it. */
export function HighlightMatches({ text, query }: HighlightMatchesProps) {
  const wanted = query.trim();
  if (!wanted) return text;
  // Not by positions in a lower-case copy: some letters change their length with their case.
  const pieces = text.split(new RegExp(`(${escapeRegExp(wanted)})`, "iu"));
  return pieces.map((piece, index) =>
    index % 2 ? (
      <mark key={index} className="rounded-[3px] bg-accent-tint font-semibold text-accent">
        {piece}
      </mark>
    ) : (
      piece
    ),
  );
}
