import { translate } from "../../text/translate.ts";

/** Until it is certain that nothing unread lies further up, the line only keeps its space. */
export function UnreadMarker({ settled }: { settled: boolean }) {
  return (
    <div
      className={settled ? "rule unread" : "rule unread invisible"}
      aria-hidden={!settled}
      data-testid={settled ? "unread-marker" : "unread-marker-spot"}
    >
      {translate("widgets.timeline.unread")}
    </div>
  );
}
