import type { ConnectionStatus } from "../../app/client/connectionStatusStore.ts";

/** A bad state shows only after it has lasted this long, unless a bad state shows already. */
export const CONNECTION_GRACE_MS = 5000;
const CONNECTED_SHOWN_MS = 1500;
/** After a send was confirmed, "offline" within this time counts as "reconnecting". */
const SERVER_REACHABLE_MS = 60_000;

type BadStatus = "offline" | "reconnecting";

export interface ConnectionMachine {
  /** A sync state of the Matrix client. */
  sync(state: string): void;
  deviceOffline(): void;
  deviceOnline(): void;
  /** The server answered a sync. */
  serverResponded(): void;
  /** The server confirmed a send. */
  serverReachable(): void;
  visibilityChanged(hidden: boolean): void;
  stop(): void;
}

interface Timing {
  graceMs?: number;
  connectedMs?: number;
  reachableMs?: number;
}

/** Decides what the user is told about the connection: short glitches stay hidden, a dead network shows at once. */
export function createConnectionStatus(
  onChange: (status: ConnectionStatus) => void,
  { graceMs = CONNECTION_GRACE_MS, connectedMs = CONNECTED_SHOWN_MS, reachableMs = SERVER_REACHABLE_MS }: Timing = {},
): ConnectionMachine {
  let shown: ConnectionStatus = null;
  let pending: BadStatus | undefined;
  let latestBad: BadStatus | undefined;
  let graceTimer: ReturnType<typeof setTimeout> | undefined;
  let onlineTimer: ReturnType<typeof setTimeout> | undefined;
  let pageHidden = false;
  let noNetwork = false;
  let reachableAt = -Infinity;

  function show(status: ConnectionStatus): void {
    shown = status;
    onChange(status);
  }

  function cancelPending(): void {
    clearTimeout(graceTimer);
    graceTimer = undefined;
    pending = undefined;
  }

  function cancelAll(): void {
    cancelPending();
    clearTimeout(onlineTimer);
  }

  function reportBad(reported: BadStatus): void {
    const unreachable = reported === "offline" && Date.now() - reachableAt >= reachableMs;
    const status: BadStatus = noNetwork || unreachable ? "offline" : "reconnecting";
    latestBad = status;
    if (pageHidden) return;
    clearTimeout(onlineTimer);
    if (shown && shown !== "online") {
      show(status);
      return;
    }
    pending = status;
    graceTimer ??= setTimeout(() => {
      const due = pending;
      cancelPending();
      if (due) show(due);
    }, graceMs);
  }

  function reportGood(): void {
    const wasBad = latestBad !== undefined;
    latestBad = undefined;
    cancelPending();
    // Trouble right after a recovery has stopped the clock of "online", which now starts again.
    if (!shown || (shown === "online" && !wasBad)) return;
    if (shown !== "online") show("online");
    onlineTimer = setTimeout(() => show(null), connectedMs);
  }

  function networkBack(): void {
    noNetwork = false;
    reportGood();
  }

  return {
    sync(state) {
      const name = state.toUpperCase();
      if (name === "ERROR") reportBad("offline");
      else if (name === "RECONNECTING") reportBad("reconnecting");
      else if ((name === "PREPARED" || name === "CATCHUP" || name === "SYNCING") && !noNetwork) reportGood();
    },
    deviceOffline() {
      cancelAll();
      noNetwork = true;
      latestBad = "offline";
      show("offline");
    },
    deviceOnline: networkBack,
    serverResponded: networkBack,
    serverReachable() {
      noNetwork = false;
      reachableAt = Date.now();
      if (latestBad !== "offline") return;
      latestBad = "reconnecting";
      if (shown === "offline") show("reconnecting");
      else if (pending === "offline") pending = "reconnecting";
    },
    visibilityChanged(hidden) {
      if (hidden === pageHidden) return;
      pageHidden = hidden;
      cancelAll();
      if (hidden) return;
      if (shown) show(null);
      if (latestBad) reportBad(latestBad);
    },
    stop: cancelAll,
  };
}
