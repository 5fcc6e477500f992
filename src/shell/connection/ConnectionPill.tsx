import { LoaderCircle, Wifi, WifiOff } from "lucide-react";
import { useConnectionStatusStore } from "../../app/client/connectionStatusStore.ts";
import { swallowNextClick } from "../../app/ui/swallowNextClick.ts";
import { translate } from "../../text/translate.ts";
import { useConnectionWatch } from "./useConnectionWatch.ts";
import { usePaused } from "./usePaused.ts";

const LOOKS = {
  offline: { Icon: WifiOff, text: "widgets.network.offline" },
  reconnecting: { Icon: LoaderCircle, text: "widgets.network.reconnecting" },
  online: { Icon: Wifi, text: "widgets.network.online" },
} as const;

/** Tells the user when the connection to the server is gone, coming back, or back, or when another window has it. */
export function ConnectionPill() {
  useConnectionWatch();
  const status = useConnectionStatusStore((state) => state.status);
  if (usePaused()) return <PausedPill />;
  if (!status) return null;
  const { Icon, text } = LOOKS[status];
  return (
    <div className="network-place">
      <div
        className={`network ${status}`}
        role="status"
        aria-live="polite"
        data-testid="network-status"
        data-status={status}
      >
        <Icon className={status === "reconnecting" ? "icon s16 spin" : "icon s16"} aria-hidden />
        {translate(text)}
      </div>
    </div>
  );
}

/** Any press in the window brings the client here, and takes this away before the finger lifts. */
function PausedPill() {
  return (
    <div className="network-place" role="status">
      <button
        type="button"
        className="network paused"
        onPointerDown={swallowNextClick}
        data-testid="network-status"
        data-status="paused"
      >
        {translate("widgets.network.paused")}
        <b>{translate("widgets.network.continue")}</b>
      </button>
    </div>
  );
}
