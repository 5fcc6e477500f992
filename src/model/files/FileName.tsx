import { useRef } from "react";
import { useOverflows } from "../../app/ui/useOverflows.ts";
import { cutText } from "../../app/values/cutText.ts";

/** Fills three lines unless its letters take no place. */
const START_CHARS = 200;
/** About a line. */
const END_CHARS = 16;

/**
 * In up to three lines. What the file is stands at the end, so a name that is longer keeps the last line for that. Letters
 * are between nothing and ten lines wide: only the drawn name tells whether it fits.
 */
export function FileName({ name }: { name: string }) {
  const start = useRef<HTMLSpanElement>(null);
  const overflows = useOverflows(start, false);
  const isLong = overflows || name.length > START_CHARS;
  return (
    <span className="min-w-0" title={name}>
      <span ref={start} className={`${isLong ? "line-clamp-2" : "line-clamp-3"} wrap-anywhere`}>
        {cutText(name, START_CHARS)}
      </span>
      {isLong && (
        <span className="flex w-fit max-w-full justify-end overflow-hidden whitespace-nowrap">
          <span>{name.slice(-END_CHARS).replace(/^[\uDC00-\uDFFF]/, "")}</span>
        </span>
      )}
    </span>
  );
}
