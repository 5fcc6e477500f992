/*
 * Draws a fixed set of message shapes, with the user's own marked apart, and announces them as a
 * single loading status.
 */
import { classNames } from "../../app/ui/classNames.ts";
import { translate } from "../../text/translate.ts";

/**
 * The width is also the React key, so no two may be equal: a second ghost of "62%" would clash
 * with the first.
 */
const GHOSTS = [
  { own: false, width: "62%", height: 64 },
  { own: false, width: "45%", height: 38 },
  { own: true, width: "57%", height: 64 },
  { own: false, width: "68%", height: 38 },
  { own: true, width: "38%", height: 64 },
];

/** Pale shapes where the messages will stand. */
export function TimelineSkeleton() {
  return (
    <div className="timeline timeline-skeleton" role="status" aria-label={translate("widgets.timeline.loading")}>
      {GHOSTS.map(({ own, width, height }) => (
        <div key={width} className={classNames("ghost", own && "own")}>
          <i className="bone" style={{ width, height }} />
          <i className="bone" style={{ width: 32, height: 8 }} />
        </div>
      ))}
    </div>
  );
}
