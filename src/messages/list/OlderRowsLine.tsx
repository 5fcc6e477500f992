import { LoaderCircle, TriangleAlert, WifiOff } from "lucide-react";
import { useConnectionStatusStore } from "../../app/client/connectionStatusStore.ts";
import { translate } from "../../text/translate.ts";

/** Above the first row. Its space is there also while it says nothing, so that no row moves when it speaks. */
export function OlderRowsLine({ loading, failed }: { loading: boolean; failed: boolean }) {
  return (
    <div className="older-rows" role="status">
      {failed && <OlderRowsUnavailable />}
      {loading && !failed && (
        <p className="timeline-note" data-testid="loading-older-messages">
          <LoaderCircle className="icon s14 spin" aria-hidden />
          {translate("widgets.timeline.loadingOlder")}
        </p>
      )}
    </div>
  );
}

export function OlderRowsUnavailable() {
  const offline = useConnectionStatusStore(({ status }) => status === "offline" || status === "reconnecting");
  const Icon = offline ? WifiOff : TriangleAlert;
  return (
    <p className="timeline-note" data-testid="older-messages-unavailable">
      <Icon className="icon s14" aria-hidden />
      {translate(offline ? "widgets.timeline.offlineOlder" : "widgets.timeline.olderFailed")}
    </p>
  );
}
