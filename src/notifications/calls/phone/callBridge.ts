/*
 * Connects the call store with the phone's native call screens in both directions. Changes in the
 * store start and stop the notice of a running call, while taps on the native side hang up, answer
 * or clear the call in the store. Native steps that fail are ignored.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { Calls } from "../../../app/native/plugins.ts";
import { translate } from "../../../text/translate.ts";
import { type ActiveCall, isCallUnderWay, useCallStore } from "../callStore.ts";
import { rememberCallAnswer } from "../pendingCallAnswer.ts";
import { followPhoneInFront } from "./phoneInFront.ts";

let callBridgeStarted = false;

/** Calls on the phone's own screens: its notice of a running call, and what the user does there. Android only. */
export function startCallBridge(client: MatrixClient, onAnswer: (callId: string) => void): void {
  const accessToken = client.getAccessToken();
  const userId = client.getUserId();
  // Stands before the check below, so each start hands over its client's session, while the
  // listeners are added only once.
  if (accessToken && userId) attempt(Calls.setSession({ homeserver: client.getHomeserverUrl(), accessToken, userId }));
  if (callBridgeStarted) return;
  callBridgeStarted = true;

  followPhoneInFront();
  keepOngoingNotice();
  attempt(Calls.addListener("hangUp", () => useCallStore.getState().endCall()));
  attempt(
    Calls.addListener("answer", ({ callId = "" }) => {
      // If a call already rings here, its own ID is passed on, so an answer that came without one
      // works too. Otherwise the answer is kept until the call arrives.
      const ringing = ringingCall();
      if (ringing) onAnswer(ringing.call.callId);
      else rememberCallAnswer(callId);
    }),
  );
  attempt(
    Calls.addListener("declined", ({ callId }) => {
      const ringing = ringingCall();
      // The phone has told the caller by itself.
      if (ringing && (!callId || callId === ringing.call.callId)) useCallStore.getState().setActiveCall(null);
    }),
  );
}

/** A call goes on without the phone's part in it. */
function attempt(step: Promise<unknown>): void {
  step.catch(() => {});
}

function ringingCall(): ActiveCall | undefined {
  const { activeCall } = useCallStore.getState();
  // The direction is checked as well, since only an incoming call can be answered or declined.
  return activeCall?.direction === "incoming" && activeCall.state === "ringing" ? activeCall : undefined;
}

function keepOngoingNotice(): void {
  let ongoing = false;
  const update = () => {
    const { activeCall } = useCallStore.getState();
    const isOngoing = activeCall !== null && isCallUnderWay(activeCall);
    // The store reports every change, but the notice follows only the crossing between idle and
    // under way. From "dialing" through "connecting" to "connected" it is started once.
    if (isOngoing === ongoing) return;
    ongoing = isOngoing;
    const name = activeCall?.remoteName || translate("shared.calls.ongoing");
    attempt(isOngoing ? Calls.startOngoing({ name, video: activeCall.type === "video" }) : Calls.stopOngoing());
  };
  // A subscription doesn't report the present state, and a call may already be under way when the
  // bridge starts.
  update();
  useCallStore.subscribe(update);
}
