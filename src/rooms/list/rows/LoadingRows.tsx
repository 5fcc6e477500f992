/*
 * Draws five placeholder rows in place of a list that is still loading, with a line of text below
 * them once `useSlow` reports a long wait. One label on the status element speaks for all the
 * shapes, and `RowShape` can also be used alone.
 */
import { useSlow } from "../../../app/waiting/useSlow.ts";
import { translate } from "../../../text/translate.ts";

/**
 * Each `name` width is also the row's React key, so no two may be equal.
 */
const ROWS = [
  { name: 112, preview: 168 },
  { name: 84, preview: 140 },
  { name: 128, preview: 180 },
  { name: 96, preview: 120, opacity: 0.6 },
  { name: 72, preview: 152, opacity: 0.35 },
];

const SLOW_MS = 5000;

/** Pale shapes where the chats will stand. */
export function LoadingRows({ label = translate("chats.list.loading") }: { label?: string }) {
  const slow = useSlow(true, SLOW_MS);
  return (
    <div role="status" aria-label={label}>
      {ROWS.map((row) => (
        <RowShape key={row.name} {...row} />
      ))}
      {slow && <p className="folder-empty">{translate("app.loading.slow")}</p>}
    </div>
  );
}

/** The widths are in pixels. */
export function RowShape({ name, preview, opacity }: { name: number; preview: number; opacity?: number }) {
  // Without an `opacity` the style stays unset and the row is drawn in full strength.
  return (
    <div className="bones" style={{ opacity }}>
      <i className="bone size-10 rounded-full" />
      <span className="grid gap-2">
        <i className="bone h-3" style={{ width: name }} />
        <i className="bone h-2.5" style={{ width: preview }} />
      </span>
    </div>
  );
}
