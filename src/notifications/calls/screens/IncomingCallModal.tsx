/*
 * Shows a dialog for as long as the store's active call is incoming and still ringing, and plays
 * the ringtone while the app is in front. The outer component picks the call from the store and
 * keys the inner one by call ID, so a following call starts with fresh state, including the wait
 * before it can be answered. Answering and declining go to the call manager; the dialog doesn't
 * close itself but disappears when the store's call changes or stops ringing.
 */
import { Phone, Video } from "lucide-react";
import { useEffect } from "react";
import { Avatar } from "../../../app/ui/Avatar.tsx";
import { Overlay } from "../../../app/ui/Overlay.tsx";
import { useHasBeenRead } from "../../../app/waiting/useHasBeenRead.ts";
import { translate } from "../../../text/translate.ts";
import { answerCall, rejectCall } from "../callManager.ts";
import { type ActiveCall, useCallStore } from "../callStore.ts";
import { startRingtone, stopRingtone } from "../callTones.ts";
import { usePhoneInFront } from "../phone/phoneInFront.ts";

const ignore = () => {};

export function IncomingCallModal() {
  // Gives the store's own object or undefined, not a new object each time, so that unrelated store
  // changes don't render the dialog again.
  const call = useCallStore(({ activeCall }) =>
    activeCall?.direction === "incoming" && activeCall.state === "ringing" ? activeCall : undefined,
  );
  // One that rings can give way to the next, under the press that was to answer it.
  return call ? <Ringing key={call.call.callId} {...call} /> : null;
}

function Ringing({ call, type, remoteName, remoteUserId, remoteAvatarUrl }: ActiveCall) {
  // In the background the phone rings by itself.
  const inFront = usePhoneInFront();
  // Whoever calls chooses the moment, and hears all that is said from the answer on.
  const hasBeenRead = useHasBeenRead();
  // The cleanup runs when the app leaves the front and when the dialog goes, whether the call was
  // answered, declined or ended elsewhere. So no other place here has to stop the tone.
  useEffect(() => {
    if (!inFront) return undefined;
    startRingtone();
    return stopRingtone;
  }, [inFront]);

  // An empty name counts as missing too, hence || and not ??: the user ID comes next, then a
  // general word.
  const name = remoteName || remoteUserId || translate("widgets.call.someone");
  const Icon = type === "video" ? Video : Phone;
  // Nothing waits for the answer here, so a failure has to be caught on the spot or it would be an
  // unhandled rejection.
  function answer(): void {
    answerCall(call).catch((error: unknown) => console.error("Failed to answer call:", error));
  }
  return (
    // Neither Escape nor a press outside decides about a call.
    <Overlay
      open
      unasked
      variant="confirm"
      role="alertdialog"
      title={translate(`widgets.call.incomingFrom.${type}`, { name })}
      onClose={ignore}
    >
      <div className="incoming-call" data-testid="modal-incoming-call">
        <Avatar src={remoteAvatarUrl} alt="" size={72} fallbackText={name} colorSeed={remoteUserId} />
        <h2>
          <Icon className="icon s16" aria-hidden />
          {translate(`widgets.call.incoming.${type}`)}
        </h2>
        <p>{translate("widgets.call.isCalling", { name })}</p>
        <div className="answers">
          <button
            type="button"
            className="wide-button compact danger hang-up"
            onClick={() => rejectCall(call)}
            data-testid="button-reject-call"
          >
            <Phone className="icon s16" aria-hidden />
            {translate("widgets.call.decline")}
          </button>
          <button
            type="button"
            className="wide-button compact success"
            aria-disabled={!hasBeenRead}
            onClick={() => hasBeenRead && answer()}
            data-testid="button-answer-call"
          >
            <Icon className="icon s16" aria-hidden />
            {translate("widgets.call.answer")}
          </button>
        </div>
      </div>
    </Overlay>
  );
}
