/*
 * Plays one video with the browser's own controls, starting by itself, and lays a spinner over it
 * while a stream has to wait for data. The player's events drive the single buffering flag, and
 * what to do about an error is left to the parent.
 */
import { LoaderCircle } from "lucide-react";
import { useState } from "react";
import { freedAtTheEnd } from "../../app/media/freePlayer.ts";
import { playAlone } from "../bodies/playAlone.ts";

/** Without any poster, Android draws a grey one of its own. */
const BLANK_MEDIA_POSTER = "data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7";

interface LightboxVideoProps {
  src: string;
  poster?: string;
  streaming: boolean;
  testId?: string;
  onError(): void;
}

export function LightboxVideo({
  src,
  poster = BLANK_MEDIA_POSTER,
  streaming,
  testId = "viewer-video",
  onError,
}: LightboxVideoProps) {
  // Starts out true so that a stream shows the spinner before its first event. A video that isn't
  // streamed never shows it, whatever the flag says.
  const [buffering, setBuffering] = useState(true);
  return (
    <>
      <video
        ref={freedAtTheEnd}
        className="media"
        src={src}
        poster={poster}
        controls
        autoPlay
        playsInline
        onPlay={playAlone}
        onCanPlay={() => setBuffering(false)}
        onPlaying={() => setBuffering(false)}
        onWaiting={() => setBuffering(true)}
        onError={onError}
        data-testid={testId}
      />
      {streaming && buffering && (
        <span className="pointer-events-none" data-testid="viewer-buffering">
          <LoaderCircle className="icon s28 spin" aria-hidden />
        </span>
      )}
    </>
  );
}
