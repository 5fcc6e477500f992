import { LoaderCircle, Wifi, WifiOff } from "lucide-react";
import { useConnectionStatusStore } from "../../app/client/connectionStatusStore.ts";
import { translate } from "../../text/translate.ts";
import { useConnectionWatch } from "./useConnectionWatch.ts";

const LOOKS = {
  offline: { Icon: WifiOff, text: "widgets.network.offline" },
  reconnecting: { Icon: LoaderCircle, text: "widgets.network.reconnecting" },
  online: { Icon: Wifi, text: "widgets.network.online" },
} as const;

/** Tells the user when the connection to the server is gone, coming back, or back. */
export function ConnectionPill() {
  useConnectionWatch();
  const status = useConnectionStatusStore((state) => state.status);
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
