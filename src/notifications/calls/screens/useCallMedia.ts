/*
 * Reads streams and mute states straight from the SDK's call on each render, and keeps no copy of
 * them. Since React can't see the call change, listeners on it and on its feeds force a new
 * render.
 */
import type { MatrixCall } from "matrix-js-sdk";
import { CallEvent } from "matrix-js-sdk/lib/webrtc/call.js";
import { type CallFeed, CallFeedEvent } from "matrix-js-sdk/lib/webrtc/callFeed.js";
import { useEffect, useReducer } from "react";

interface CallMedia {
  own?: MediaStream;
  remote?: MediaStream;
  microphoneOff: boolean;
  cameraOff: boolean;
  remoteCameraOff: boolean;
}

/** What both sides of a call send just now, as the call itself has it. */
export function useCallMedia(call: MatrixCall): CallMedia {
  // The count itself is never read; a new number is just what makes React render again.
  const [, readAgain] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    let followed: readonly CallFeed[] = [];
    const unfollow = () => followed.forEach((feed) => feed.off(CallFeedEvent.MuteStateChanged, readAgain));
    const follow = () => {
      // Must come before the list is replaced: feeds that have gone would otherwise keep their
      // listener.
      unfollow();
      followed = [...call.getFeeds()];
      for (const feed of followed) feed.on(CallFeedEvent.MuteStateChanged, readAgain);
      readAgain();
    };
    const onFeeds = () => {
      console.info("[ActiveCallScreen] Feeds changed - re-attaching streams");
      follow();
    };
    call.on(CallEvent.FeedsChanged, onFeeds);
    // Feeds that were there before the effect ran are picked up here, without waiting for a
    // change.
    follow();
    return () => {
      call.off(CallEvent.FeedsChanged, onFeeds);
      unfollow();
    };
  }, [call]);

  const remoteFeed = call.remoteUsermediaFeed;
  return {
    own: call.localUsermediaStream,
    remote: remoteFeed?.stream,
    microphoneOff: call.isMicrophoneMuted(),
    cameraOff: call.isLocalVideoMuted(),
    remoteCameraOff: remoteFeed?.isVideoMuted() ?? false,
  };
}
