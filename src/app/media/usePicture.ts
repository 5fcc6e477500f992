import { useEffect, useState } from "react";
import { measurePicture, type PictureSize } from "./measurePicture.ts";

/**
 * Some kilobytes can unfold to gigabytes, and the page stands still over them. The usual photos of phones have up to 50
 * million points.
 */
const MAX_POINTS = 60_000_000;

/** Of each address that was measured: a picture that comes back into view is there at once. */
const sizes = new Map<string, PictureSize>();

interface Picture {
  /** For a picture element; nothing until it's known that the page can draw it. */
  address?: string;
  /** Also of a picture that is too large. */
  size?: PictureSize;
  failed: boolean;
}

/** Every picture from outside passes here before it is drawn. The homeserver's own small copies needn't. */
export function usePicture(url: string | null | undefined): Picture {
  const [told, setTold] = useState<{ of: string; unreadable: boolean }>();

  useEffect(() => {
    if (!url || sizes.has(url)) return undefined;
    let wanted = true;
    const tell = (unreadable: boolean) => wanted && setTold({ of: url, unreadable });
    measurePicture(url).then(
      (size) => {
        sizes.set(url, size);
        tell(false);
      },
      () => tell(true),
    );
    return () => {
      wanted = false;
    };
  }, [url]);

  if (!url) return { failed: false };
  const size = sizes.get(url);
  if (!size) return { failed: told?.of === url && told.unreadable };
  const failed = size.w * size.h > MAX_POINTS;
  return { address: failed ? undefined : url, size, failed };
}
