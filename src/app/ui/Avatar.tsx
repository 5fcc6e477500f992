/*
 * Shows a picture when one can be loaded and coloured initials otherwise. Matrix media addresses
 * go through the media cache and come back as blob URLs, while other addresses pass a check first.
 * Loading, a missing address and a failed image all lead to the same fallback of the same size, so
 * the layout doesn't jump.
 */
import { type CSSProperties, useState } from "react";
import { useAvatarMedia } from "../media/cache/useAvatarMedia.ts";
import { avatarColorForSeed, avatarFallbackText } from "./initials.ts";
import { safePictureUrl } from "./safePictureUrl.ts";

interface AvatarProps {
  src?: string | null;
  alt: string;
  /** In pixels. */
  size?: number;
  /** The name to draw initials from while there is no picture. */
  fallbackText?: string;
  /** Usually the user or room ID. */
  colorSeed?: string;
}

/** The picture of a person, an agent or a room. */
export function Avatar({ src, alt, size = 40, fallbackText, colorSeed }: AvatarProps) {
  const mxc = src?.startsWith("mxc://") ? src : null;
  // Called even when `mxc` is null, since hooks must run in the same order on every render.
  const { blobUrl, loading } = useAvatarMedia(mxc, size, colorSeed || alt);
  const [broken, setBroken] = useState(false);
  const url = mxc ? blobUrl : safePictureUrl(src);
  const box: CSSProperties & { "--size": string } = { "--size": `${size}px` };

  if (url && !loading && !broken) {
    return (
      <img
        className="avatar"
        style={box}
        src={url}
        alt={alt}
        width={size}
        height={size}
        decoding="sync"
        draggable={false}
        onError={() => setBroken(true)}
        data-testid={`avatar-${alt}`}
      />
    );
  }
  return (
    <span
      className="avatar initials"
      style={{ ...box, backgroundColor: avatarColorForSeed(colorSeed || fallbackText), fontSize: initialsSize(size) }}
      role="img"
      aria-label={alt}
      aria-hidden={alt === ""}
      data-testid={`avatar-fallback-${alt}`}
    >
      {fallbackText ? avatarFallbackText(fallbackText, size) : "?"}
    </span>
  );
}

function initialsSize(size: number): number {
  if (size <= 24) return 10;
  if (size <= 32) return 12;
  if (size <= 40) return 13;
  // From 49 pixels on the text grows with the box: 0.32 * 100 gives 32, and 0.32 * 49 = 15.68
  // rounds to 16, which follows on from the 15 used up to 48.
  return size <= 48 ? 15 : Math.round(0.32 * size);
}
