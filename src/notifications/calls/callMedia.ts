import type { MatrixCall, MatrixClient } from "matrix-js-sdk";
import { CallError, CallErrorCode } from "matrix-js-sdk/lib/webrtc/call.js";
import { SDPStreamMetadataPurpose } from "matrix-js-sdk/lib/webrtc/callEventTypes.js";
import { CallFeed } from "matrix-js-sdk/lib/webrtc/callFeed.js";
import { repeatPassing } from "../../app/waiting/repeatPassing.ts";

/*
 * Microphone and camera are opened here and handed to the SDK. It has its own way to them, but remembers a refusal for
 * as long as the page lives.
 */
const CAMERA: MediaTrackConstraints = { width: { ideal: 640 }, height: { ideal: 360 }, facingMode: "user" };
const BLACK_PICTURE_MS = 150;

export async function captureMedia(constraints: { audio: boolean; video: boolean }): Promise<MediaStream> {
  const { audio, video } = constraints;
  try {
    return await navigator.mediaDevices.getUserMedia({ audio, video: video && CAMERA });
  } catch (error) {
    throw new CallError(CallErrorCode.NoUserMedia, "Couldn't open microphone or camera", error as Error);
  }
}

/** Without a camera a video call can still be answered. */
export async function captureForAnswer(video: boolean): Promise<MediaStream> {
  try {
    return await captureMedia({ audio: true, video });
  } catch (error) {
    if (!video) throw error;
    return await captureMedia({ audio: true, video: false });
  }
}

export const stopTracks = (stream?: MediaStream): void => stream?.getTracks().forEach((track) => track.stop());

/** What the SDK takes a stream as. */
export function ownFeed(client: MatrixClient, { roomId }: MatrixCall, stream: MediaStream): CallFeed {
  return new CallFeed({
    client,
    roomId,
    userId: client.getSafeUserId(),
    deviceId: client.getDeviceId() ?? undefined,
    stream,
    purpose: SDPStreamMetadataPurpose.Usermedia,
    audioMuted: false,
    videoMuted: false,
  });
}

/** A camera that is turned off is let go, so turning it on again may fail. */
export async function turnCamera(call: MatrixCall, on: boolean): Promise<void> {
  if (call.callHasEnded()) return;
  if (on && !call.hasLocalUserMediaVideoTrack) await addCamera(call);
  turn(call, "video", on);
  // By then the other side has a black picture in place of the last one.
  if (!on) setTimeout(letGoOfCamera, BLACK_PICTURE_MS, call);
}

export const turnMicrophone = (call: MatrixCall, on: boolean): void => turn(call, "audio", on);

/**
 * The SDK has its own way for this too. It only lets go of the camera once the other side has been told, even if it is
 * on again by then, or the call over.
 */
function turn(call: MatrixCall, kind: "audio" | "video", on: boolean): void {
  const feed = call.localUsermediaFeed;
  if (!feed || call.callHasEnded()) return;
  for (const track of feed.stream.getTracks()) if (track.kind === kind) track.enabled = on;
  feed.setAudioVideoMuted(kind === "audio" ? !on : null, kind === "video" ? !on : null);
  repeatPassing(
    () => call.sendMetadataUpdate(),
    () => !call.callHasEnded(),
  ).catch((error: unknown) => console.error("[CallManager] The other side wasn't told of a device:", error));
}

function letGoOfCamera(call: MatrixCall): void {
  const stream = call.localUsermediaStream;
  if (!stream || !call.isLocalVideoMuted()) return;
  for (const track of stream.getVideoTracks()) {
    track.stop();
    stream.removeTrack(track);
  }
}

async function addCamera(call: MatrixCall): Promise<void> {
  const camera = await captureMedia({ audio: false, video: true });
  // The SDK stops the tracks that it has so far, and takes all of these in their place.
  const microphone = call.localUsermediaStream?.getAudioTracks().map((track) => track.clone()) ?? [];
  const stream = new MediaStream([...microphone, ...camera.getTracks()]);
  if (call.callHasEnded()) stopTracks(stream);
  else await call.updateLocalUsermediaStream(stream, false, true);
}
