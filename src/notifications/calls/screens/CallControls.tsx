/*
 * Renders the buttons of a call: microphone, camera if the call has video, and hang-up. The on and
 * off states come in as props, so a press changes the call through callMedia and the icons follow
 * once the parent passes new values. Only the camera's way is awaited here: its failure becomes an
 * alert above the buttons, and its button is locked meanwhile. Hanging up goes through the store
 * and stays possible before the media are ready.
 */
import type { MatrixCall } from "matrix-js-sdk";
import { type LucideIcon, Mic, MicOff, Phone, Video, VideoOff } from "lucide-react";
import { type ComponentProps, useState } from "react";
import { translate } from "../../../text/translate.ts";
import { turnCamera, turnMicrophone } from "../callMedia.ts";
import { useCallStore } from "../callStore.ts";
import { callErrorText } from "../callTexts.ts";

interface CallControlsProps {
  call: MatrixCall;
  video: boolean;
  /** Until microphone and camera are open there is nothing to turn off. */
  ready: boolean;
  microphoneOff: boolean;
  cameraOff: boolean;
}

export function CallControls({ call, video, ready, microphoneOff, cameraOff }: CallControlsProps) {
  const endCall = useCallStore((state) => state.endCall);
  const [trouble, setTrouble] = useState("");
  const [opening, setOpening] = useState(false);

  async function toggleCamera(): Promise<void> {
    // The message of an earlier attempt goes first, so that an alert on the screen belongs to the
    // latest press.
    setTrouble("");
    setOpening(true);
    try {
      // The second argument is the wanted state, not the present one: with cameraOff true this
      // asks for the camera to be on. The microphone's button works the same way.
      await turnCamera(call, cameraOff);
    } catch (error) {
      console.error("[ActiveCallScreen] Failed to turn on the camera:", error);
      setTrouble(callErrorText(error));
    }
    // Reached after success and failure alike, as the catch doesn't rethrow; otherwise one failure
    // would leave the button disabled.
    setOpening(false);
  }

  return (
    <>
      {trouble && <p role="alert">{trouble}</p>}
      <div className="controls">
        <CallButton
          icon={microphoneOff ? MicOff : Mic}
          label={translate(microphoneOff ? "widgets.call.unmute" : "widgets.call.mute")}
          aria-pressed={microphoneOff}
          disabled={!ready}
          onClick={() => turnMicrophone(call, microphoneOff)}
          data-testid="button-toggle-mute"
        />
        {video && (
          <CallButton
            icon={cameraOff ? VideoOff : Video}
            label={translate(cameraOff ? "widgets.call.videoOn" : "widgets.call.videoOff")}
            aria-pressed={cameraOff}
            disabled={!ready || opening}
            onClick={() => void toggleCamera()}
            data-testid="button-toggle-video"
          />
        )}
        <CallButton
          icon={Phone}
          label={translate("widgets.call.end")}
          className="hang-up"
          onClick={endCall}
          data-testid="button-hangup"
        />
      </div>
    </>
  );
}

interface CallButtonProps extends ComponentProps<"button"> {
  icon: LucideIcon;
  label: string;
}

/**
 * The caller's attributes are spread first, so the type, aria-label and title set here win over
 * them, while className, disabled and the rest pass through.
 */
function CallButton({ icon: Icon, label, ...rest }: CallButtonProps) {
  return (
    <button {...rest} type="button" aria-label={label} title={label}>
      <Icon className="icon s24" aria-hidden />
    </button>
  );
}
