import { useEffect, useState } from "react";
import { bareType } from "./cache/inertBlob.ts";
import { readAsDataUrl } from "./cache/readAsDataUrl.ts";

const SVG = "image/svg+xml";

export const isSvg = (mimeType: string | undefined): boolean => bareType(mimeType) === SVG;

async function asSvgDataUrl(objectUrl: string): Promise<string> {
  const bytes = await (await fetch(objectUrl)).blob();
  return readAsDataUrl(new Blob([bytes], { type: SVG }));
}

/**
 * What to give a picture element for an object URL. An SVG is drawn only under its own type, which no object URL may
 * have; a data URL may, since it belongs to no origin. Nothing until that is made.
 */
export function usePictureAddress(url: string | null | undefined, mimeType: string | undefined): string | undefined {
  const svgUrl = url?.startsWith("blob:") && isSvg(mimeType) ? url : undefined;
  const [made, setMade] = useState<{ from: string; address: string }>();

  useEffect(() => {
    if (!svgUrl) return undefined;
    let wanted = true;
    void asSvgDataUrl(svgUrl)
      // The picture element then fails on it, as on any picture that can't be read.
      .catch(() => svgUrl)
      .then((address) => wanted && setMade({ from: svgUrl, address }));
    return () => {
      wanted = false;
    };
  }, [svgUrl]);

  if (!svgUrl) return url ?? undefined;
  return made?.from === svgUrl ? made.address : undefined;
}
