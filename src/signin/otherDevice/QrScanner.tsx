/*
 * Ties a video element to scanCamera for as long as it is mounted.
 */
import { useEffect, useEffectEvent, useRef } from "react";
import { scanCamera } from "./scanCamera.ts";

interface QrScannerProps {
  onRead: (text: string) => void;
  onFail: () => void;
}

/** The rear camera's picture, watched for a code. */
export function QrScanner({ onRead, onFail }: QrScannerProps) {
  const video = useRef<HTMLVideoElement>(null);
  // Effect events call the newest callbacks, so the effect needs no dependencies and a parent's
  // render doesn't restart the camera.
  const read = useEffectEvent(onRead);
  const fail = useEffectEvent(onFail);
  useEffect(() => {
    if (!video.current) return undefined;
    // The returned function becomes the effect's cleanup: unmounting frees the camera.
    return scanCamera(video.current, { onRead: (text) => read(text), onFail: () => fail() });
  }, []);
  return (
    <video
      ref={video}
      muted
      playsInline
      className="aspect-square w-full max-w-75 justify-self-center rounded-card bg-[#000000] object-cover"
    />
  );
}
