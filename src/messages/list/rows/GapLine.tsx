import { LoaderCircle } from "lucide-react";
import { translate } from "../../../text/translate.ts";

/** On a slow line the reader gets to the end of what is loaded, and would take the next row for the next message. */
export function GapLine() {
  return (
    <p className="timeline-note gap" data-testid="loading-messages-between">
      <LoaderCircle className="icon s14 spin" aria-hidden />
      {translate("widgets.timeline.loadingBetween")}
    </p>
  );
}
