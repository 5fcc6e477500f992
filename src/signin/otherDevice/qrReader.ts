/** The browser's own reader of codes, where there is one. Not every browser that has it can use it. */
interface BarcodeReader {
  /**
   * Gives an empty array when the picture has no code.
   */
  detect(source: CanvasImageSource): Promise<{ rawValue: string }[]>;
}
declare global {
  var BarcodeDetector:
    | { new (options: { formats: string[] }): BarcodeReader; getSupportedFormats(): Promise<string[]> }
    | undefined;
}

/** Gives the text of the first code in a video's current picture. */
type QrReader = (video: HTMLVideoElement) => Promise<string | undefined>;

/**
 * Prefers the browser's reader and falls back to jsQR on a canvas. Support is checked once, and
 * the outcome is kept as a promise that each call awaits.
 */
export function createQrReader(): QrReader {
  const readCanvas = canvasReader();
  let ownReader = browserReader();
  return async (video) => {
    const reader = await ownReader;
    if (!reader) return await readCanvas(video);
    try {
      const [code] = await reader.detect(video);
      return code?.rawValue;
    } catch {
      // A reader that throws is given up for good: this picture counts as having no code, and the
      // next call goes to the canvas.
      ownReader = Promise.resolve(undefined);
      return undefined;
    }
  };
}

async function browserReader(): Promise<BarcodeReader | undefined> {
  try {
    const Reader = globalThis.BarcodeDetector;
    const formats = await Reader?.getSupportedFormats();
    return Reader && formats?.includes("qr_code") ? new Reader({ formats: ["qr_code"] }) : undefined;
  } catch {
    return undefined;
  }
}

function canvasReader(): QrReader {
  const canvas = document.createElement("canvas");
  const context = canvas.getContext("2d", { willReadFrequently: true });
  return async (video) => {
    // Loaded at the first picture that needs it, so a browser whose own reader works doesn't fetch
    // it.
    const { default: decode } = await import("jsqr");
    const { videoWidth: width, videoHeight: height } = video;
    // A video without a picture yet has zero width and height, and getImageData throws on an empty
    // area.
    if (!context || !width || !height) return undefined;
    canvas.width = width;
    canvas.height = height;
    context.drawImage(video, 0, 0);
    return decode(context.getImageData(0, 0, width, height).data, width, height)?.data;
  };
}
