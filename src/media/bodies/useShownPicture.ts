import { useEffect, useEffectEvent, useState } from "react";
import { reportClientError } from "../../app/errors/clientErrorReports.ts";
import { useAuthenticatedMedia } from "../../app/media/useAuthenticatedMedia.ts";
import type { PictureSize } from "../../app/media/measurePicture.ts";
import { usePicture } from "../../app/media/usePicture.ts";
import { isOnItsWay, type MediaContent } from "../../model/files/readMediaContent.ts";
import { useThumbnail } from "./useThumbnail.ts";

interface ShownPicture {
  address?: string;
  size?: PictureSize;
  /** The address holds the picture itself, not a smaller copy. */
  isWhole: boolean;
  /** The file is there, and the browser can't draw it. */
  undrawable: boolean;
  /** The file can't be had. */
  failed: boolean;
}

/** The lightest copy of a picture that a chat can show: the local file, the sender's thumbnail, the server's preview. */
export function useShownPicture({ url, info, encryptedFile }: MediaContent, localUrl?: string): ShownPicture {
  const [undrawable, setUndrawable] = useState<"thumbnail" | "picture">();
  const onServer = !isOnItsWay(url);
  const thumbnail = useThumbnail(onServer ? info.thumbnail : undefined);
  const senderCopy = onServer && info.thumbnail !== undefined && !thumbnail.error && !undrawable;
  const picture = useAuthenticatedMedia({
    url: onServer && !senderCopy && undrawable !== "picture" ? url : "",
    mimeType: info.mimetype,
    size: info.size,
    encryptedFile,
    preview: true,
  });
  const loaded = senderCopy ? thumbnail : picture;
  const shown = senderCopy && !localUrl ? info.thumbnail : { mimetype: info.mimetype, encryptedFile };
  // Both are measured: else the picture would blink when the server's copy takes the place of the local file.
  const [local, fetched] = [usePicture(localUrl), usePicture(loaded.blobUrl)];
  const { address, size, failed } = localUrl ? local : fetched;
  const isWorthRetry = failed && !size && !localUrl && !loaded.retried;
  if (failed && !isWorthRetry && undrawable !== "picture")
    setUndrawable(senderCopy && !localUrl ? "thumbnail" : "picture");

  const fetchAgain = useEffectEvent(() => {
    reportClientError("image-decode", new Error("A picture didn't decode"), {
      source: loaded.source,
      preview: loaded.isPreview,
      senderCopy,
      encrypted: shown?.encryptedFile !== undefined,
      mimetype: shown?.mimetype ?? null,
    });
    loaded.retry();
  });
  useEffect(() => {
    if (isWorthRetry) fetchAgain();
  }, [isWorthRetry]);

  return {
    address,
    size,
    isWhole: localUrl !== undefined || (!senderCopy && !picture.isPreview),
    undrawable: undrawable === "picture",
    failed: !localUrl && (loaded.error !== null || !url),
  };
}
