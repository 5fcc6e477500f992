/*
 * Draws the full-page view of a call and ties sounds and camera to it. The outer component picks
 * the store's call and decides whether it belongs on this screen; the inner one lives as long as
 * that call and combines its media with the store's state. Effects start and stop the ringback and
 * pause the camera while the app is out of sight. Once the call is over, the controls give way to
 * a close button.
 */
import { VideoOff } from "lucide-react";
import { useEffect, useState } from "react";
import { Avatar } from "../../../app/ui/Avatar.tsx";
import { Overlay } from "../../../app/ui/Overlay.tsx";
import { translate } from "../../../text/translate.ts";
import { turnCamera } from "../callMedia.ts";
import { type ActiveCall, useCallStore } from "../callStore.ts";
import { playCallEndTone, startRingback, stopRingback } from "../callTones.ts";
import { usePhoneInFront } from "../phone/phoneInFront.ts";
import { CallControls } from "./CallControls.tsx";
import { CallStatus } from "./CallStatus.tsx";
import { StreamAudio, StreamVideo } from "./StreamPlayer.tsx";
import { useCallMedia } from "./useCallMedia.ts";

export function ActiveCallScreen() {
  const activeCall = useCallStore((state) => state.activeCall);
  // The store lets go of a call that the user ends before a view has seen its end.
  useEffect(
    () =>
      useCallStore.subscribe(({ activeCall: now }, { activeCall: before }) => {
        // Sounds only on the step into "ended", so a later change to the same ended call doesn't
        // repeat the tone. A call that goes straight to null without that state makes no sound
        // here.
        if (now?.state === "ended" && before?.state !== "ended") playCallEndTone();
      }),
    [],
  );
  // The key makes React build a new view for another call, so the picture's readiness and shape
  // aren't carried over from the last one.
  return activeCall && isOnScreen(activeCall) ? <CallOnScreen key={activeCall.call.callId} {...activeCall} /> : null;
}

function isOnScreen({ state, direction, endMessage }: ActiveCall): boolean {
  // An incoming call that still rings isn't shown here; this screen takes it over once it leaves
  // that state.
  if (state === "ringing") return direction === "outgoing";
  // An ended call stays up only if there is a message to read. Without one the screen disappears
  // at once.
  return state !== "idle" && (state !== "ended" || Boolean(endMessage));
}

function CallOnScreen(activeCall: ActiveCall) {
  const { call, type, state, direction, remoteName, remoteUserId, remoteAvatarUrl } = activeCall;
  const { own, remote, microphoneOff, cameraOff, remoteCameraOff } = useCallMedia(call);
  const [remoteReady, setRemoteReady] = useState(false);
  const [remoteShape, setRemoteShape] = useState<"wide" | "tall">();
  const video = type === "video";
  // Also guards the overlay's onClose: dismissing the overlay does nothing while the call runs, so
  // it can't hang up by accident.
  const over = state === "ended";
  const cameraPaused = video && remoteCameraOff;
  // Decides only whether the picture is visible. The video element stays mounted for the whole
  // video call, because its own loaded event is what sets remoteReady; mounting it on this
  // condition would keep it from ever appearing.
  const showsVideo = video && remoteReady && !cameraPaused && !over;
  const name = remoteName || remoteUserId || translate("widgets.call.call");
  const close = useCallStore((state) => state.endCall);

  // placeCall moves on to "connecting" before it asks for the devices, so no ringback plays during
  // the browser's question.
  useRingback(direction === "outgoing" && state === "dialing");
  useCameraPause(activeCall);

  return (
    <Overlay open variant="lightbox" title={name} onClose={() => over && close()}>
      <div className="call-screen" data-testid="screen-active-call">
        {video && (
          <StreamVideo
            stream={remote}
            className="remote"
            data-shown={showsVideo}
            data-shape={remoteShape}
            onLoadedData={() => setRemoteReady(true)}
            onResize={({ currentTarget: { videoWidth, videoHeight } }) =>
              setRemoteShape(videoWidth > videoHeight ? "wide" : "tall")
            }
            data-testid="video-remote"
          />
        )}
        <StreamAudio stream={remote} data-testid="audio-remote" />
        <div className={showsVideo ? "party over-video" : "party"}>
          {!showsVideo && (
            <Avatar src={remoteAvatarUrl} alt="" size={96} fallbackText={name} colorSeed={remoteUserId} />
          )}
          <h2 data-testid="text-remote-user">{name}</h2>
          <CallStatus activeCall={activeCall} remoteCameraOff={cameraPaused} />
        </div>
        {video && !over && (
          <div className="preview">
            <StreamVideo stream={own} data-testid="video-local" />
            {cameraOff && <VideoOff className="icon s24" aria-hidden />}
          </div>
        )}
        {over ? (
          <div className="controls">
            <button type="button" className="close" onClick={close} data-testid="button-close-call">
              {translate("widgets.call.close")}
            </button>
          </div>
        ) : (
          <CallControls
            call={call}
            video={video}
            ready={own !== undefined}
            microphoneOff={microphoneOff}
            cameraOff={cameraOff}
          />
        )}
      </div>
    </Overlay>
  );
}

function useRingback(dialing: boolean): void {
  useEffect(() => {
    if (!dialing) return undefined;
    startRingback();
    // As the effect's cleanup this runs when dialing ends and also when the view goes away, so the
    // tone can't outlast the screen.
    return stopRingback;
  }, [dialing]);
}

/** Nobody films what they don't see. Back in the app, the camera is as the user left it. */
function useCameraPause({ call, type }: ActiveCall): void {
  const inFront = usePhoneInFront();
  useEffect(() => {
    // A camera that the user had already turned off is left alone, and since no cleanup is
    // returned, coming back doesn't turn it on.
    if (inFront || type !== "video" || call.isLocalVideoMuted()) return undefined;
    // Turning on again can fail, because the camera is released shortly after it is turned off and
    // may have to be opened anew. The failure is logged and the call goes on.
    const turn = (on: boolean) => {
      turnCamera(call, on).catch((error: unknown) => console.error("[ActiveCallScreen] Camera unchanged:", error));
    };
    turn(false);
    // Runs when the app is in front again. Within the 150 ms before release the old track is
    // simply enabled again; later turnCamera captures a new one. If the view goes because the call
    // has ended, turnCamera returns without opening anything.
    return () => turn(true);
  }, [inFront, call, type]);
}
