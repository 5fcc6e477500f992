/*
 * Turns the state of the active call into one line of text: the end message, the running time, or
 * a word for connecting and dialing. Other states leave the line empty. The time ticks in a
 * component of its own, mounted only while the call runs.
 */
import { useNow } from "../../../app/waiting/useNow.ts";
import { formatCallDuration } from "../../../model/calls/summarizeCallEvent.ts";
import { translate } from "../../../text/translate.ts";
import type { ActiveCall } from "../callStore.ts";

interface CallStatusProps {
  activeCall: ActiveCall;
  remoteCameraOff: boolean;
}

/** How far a call has come. */
export function CallStatus({ activeCall, remoteCameraOff }: CallStatusProps) {
  const { state, startTime, endMessage } = activeCall;
  // A connected call without a start time shows nothing, as there is no moment to count from.
  const running = state === "connected" && startTime !== undefined;
  return (
    // A screen reader isn't to count the seconds.
    <p role="status" aria-live={running ? "off" : "polite"} data-testid="text-call-status">
      {state === "ended" && endMessage}
      {running && <RunningTime since={startTime} cameraPaused={remoteCameraOff} />}
      {state === "connecting" && translate("widgets.call.connecting")}
      {state === "dialing" && translate("widgets.call.calling")}
    </p>
  );
}

function RunningTime({ since, cameraPaused }: { since: number; cameraPaused: boolean }) {
  // Whole seconds, rounded down: 2900 ms after the start gives 2. A clock that reads earlier than
  // the start gives 0 instead of a negative time.
  const seconds = Math.max(0, Math.floor((useNow(1000) - since) / 1000));
  const duration = formatCallDuration(seconds);
  return cameraPaused ? translate("widgets.call.cameraPaused", { duration }) : duration;
}
