import { createQrReader } from "./qrReader.ts";

const READ_EVERY_MS = 200;

interface ScanEvents {
  /** Called once, with the text of the first code. */
  onRead: (text: string) => void;
  /** The camera can't be used. */
  onFail: () => void;
}

/** Only phones and tablets are easily held against another screen. */
export function canScanWithCamera(): boolean {
  return Boolean(navigator.mediaDevices?.getUserMedia) && matchMedia("(pointer: coarse)").matches;
}

/** Shows the rear camera in a video element and looks for a code. The returned function stops that and frees the camera. */
export function scanCamera(video: HTMLVideoElement, { onRead, onFail }: ScanEvents): () => void {
  const readQrCode = createQrReader();
  let stopped = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let stream: MediaStream | undefined;

  async function openCamera() {
    try {
      stream = await navigator.mediaDevices.getUserMedia({ video: { facingMode: "environment" }, audio: false });
    } catch {
      if (!stopped) onFail();
      return;
    }
    if (stopped) return releaseCamera();
    video.srcObject = stream;
    video.play().catch(() => undefined);
    void read();
  }

  async function read() {
    const hasPicture = video.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA && video.videoWidth > 0;
    const text = hasPicture ? await readQrCode(video).catch(() => undefined) : undefined;
    if (stopped) return;
    if (text) {
      stopped = true;
      onRead(text);
    } else timer = setTimeout(() => void read(), READ_EVERY_MS);
  }

  function releaseCamera() {
    for (const track of stream?.getTracks() ?? []) track.stop();
  }

  void openCamera();
  return () => {
    stopped = true;
    clearTimeout(timer);
    releaseCamera();
  };
}
