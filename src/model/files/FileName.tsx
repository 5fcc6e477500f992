import { cutText } from "../../app/values/cutText.ts";

/** In up to three lines. What the file is stands at the end, so a name that is longer loses its middle. */
export function FileName({ name }: { name: string }) {
  return (
    <span className="line-clamp-3 wrap-anywhere" title={name}>
      {withoutMiddle(name)}
    </span>
  );
}

/** Chinese letters and capitals, which are nearly twice as wide. */
const WIDE = /[A-Z\u2E80-\uFFFF]{8}/;

function withoutMiddle(name: string): string {
  const [start, end] = WIDE.test(name) ? [18, 16] : [40, 20];
  if (name.length <= start + end) return name;
  return `${cutText(name, start)}…${name.slice(-end).replace(/^[\uDC00-\uDFFF]/, "")}`;
}
