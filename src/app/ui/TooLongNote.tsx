import { isTooLong } from "../values/isTooLong.ts";

/** Says how far a text is over its limit; nothing while it isn't. */
export function TooLongNote({ text, max }: { text: string; max: number }) {
  if (!isTooLong(text, max)) return null;
  return (
    <p className="text-end type-note text-danger" role="status">
      {text.trim().length.toLocaleString("en")} / {max.toLocaleString("en")}
    </p>
  );
}
