import { useEffect, useState } from "react";
import { classNames } from "../../app/ui/classNames.ts";
import { formatRowTime } from "../../app/values/formatRowTime.ts";
import { translate } from "../../text/translate.ts";

/** Marks a message that an agent keeps current by editing it. */
export const PROGRESS_CONTENT_KEY = "com.wyndlark.progress";

const PROGRESS_LIVE_MS = 10 * 60 * 1000;

/** Turns quiet when the agent hasn't been heard of for a while. Key it by `updatedAt`. */
export function ProgressMark({ updatedAt }: { updatedAt: number }) {
  const [live, setLive] = useState(() => Date.now() - updatedAt < PROGRESS_LIVE_MS);
  useEffect(() => {
    if (!live) return undefined;
    const left = PROGRESS_LIVE_MS - Math.max(0, Date.now() - updatedAt);
    const timer = setTimeout(() => setLive(false), left + 500);
    return () => clearTimeout(timer);
  }, [live, updatedAt]);

  return (
    <p className={classNames("bubble-line", !live && "quiet")} data-testid="progress-mark" data-live={live}>
      <i className="live" />
      {translate("widgets.progress.label")}
      <small>{translate("widgets.progress.updated", { time: formatRowTime(updatedAt) })}</small>
    </p>
  );
}
