/*
 * Turns a text into a QR code drawn as one SVG path. The encoder is loaded on demand, so the white
 * square stands empty until the drawing has arrived, and keeps its size meanwhile.
 */
import { useEffect, useState } from "react";

interface QrCodeImageProps {
  /** The text in the code. */
  value: string;
  label: string;
  testId?: string;
}

interface Drawing {
  size: number;
  path: string;
}

/** Dark on white in either theme: cameras read it best, and some read nothing else. */
export function QrCodeImage({ value, label, testId }: QrCodeImageProps) {
  const [drawing, setDrawing] = useState<Drawing>();
  useEffect(() => {
    // If value changes while the old one is still being drawn, the cleanup clears this, and the
    // late drawing can't replace the newer one.
    let current = true;
    void drawQrCode(value).then((drawn) => current && setDrawing(drawn));
    return () => {
      current = false;
    };
  }, [value]);
  return (
    <div
      role="img"
      aria-label={label}
      data-testid={testId}
      className="aspect-square w-full max-w-60 justify-self-center rounded-card bg-[#ffffff]"
    >
      {drawing && (
        <svg viewBox={`0 0 ${drawing.size} ${drawing.size}`} shapeRendering="crispEdges" aria-hidden="true">
          <path d={drawing.path} fill="#000000" />
        </svg>
      )}
    </div>
  );
}

async function drawQrCode(text: string): Promise<Drawing> {
  const { encode } = await import("uqr");
  const { size, data } = encode(text, { ecc: "M", border: 4 });
  let path = "";
  for (const [y, row] of data.entries()) {
    // Each dark cell becomes a closed unit square: x 4, y 5 adds "M4 5h1v1h-1z".
    for (const [x, dark] of row.entries()) if (dark) path += `M${x} ${y}h1v1h-1z`;
  }
  return { size, path };
}
