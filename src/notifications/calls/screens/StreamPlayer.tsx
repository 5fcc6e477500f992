import { type ComponentProps, useEffect, useRef } from "react";

/** One transparent pixel, in place of the browser's picture for a video that hasn't begun. */
const BLANK_VIDEO_POSTER = "data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7";

interface StreamPlayerProps {
  stream?: MediaStream;
}

/** Both lets go of the stream when it goes: a call's devices close with the call, not with its screen. */
function useStream<Player extends HTMLMediaElement>(stream?: MediaStream) {
  const player = useRef<Player>(null);
  useEffect(() => {
    const element = player.current;
    if (!element || !stream) return undefined;
    element.srcObject = stream;
    return () => {
      element.srcObject = null;
    };
  }, [stream]);
  return player;
}

/** Silent: a call's sound has a player of its own. */
export function StreamVideo({ stream, ...rest }: StreamPlayerProps & ComponentProps<"video">) {
  const player = useStream<HTMLVideoElement>(stream);
  return <video {...rest} ref={player} autoPlay playsInline muted poster={BLANK_VIDEO_POSTER} />;
}

export function StreamAudio({ stream, ...rest }: StreamPlayerProps & ComponentProps<"audio">) {
  const player = useStream<HTMLAudioElement>(stream);
  return <audio {...rest} ref={player} autoPlay />;
}
