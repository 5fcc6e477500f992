import { useState } from "react";
import { reportClientError } from "../../app/errors/clientErrorReports.ts";
import { useAuthenticatedMedia } from "../../app/media/useAuthenticatedMedia.ts";
import { isSvg, usePictureAddress } from "../../app/media/usePictureAddress.ts";
import { isOnItsWay, type MediaContent } from "../../model/files/readMediaContent.ts";
import { useThumbnail } from "./useThumbnail.ts";

interface ShownPicture {
  address?: string;
  /** The address holds the picture itself, not a smaller copy. */
  isWhole: boolean;
  failed: boolean;
  /** For the picture element. */
  onError(): void;
}

/** The lightest copy of a picture that a chat can show: the local file, the sender's thumbnail, the server's preview. */
export function useShownPicture({ url, info, encryptedFile }: MediaContent, localUrl?: string): ShownPicture {
  const onServer = !isOnItsWay(url);
  const thumbnail = useThumbnail(onServer ? info.thumbnail : undefined);
  const senderCopy = onServer && info.thumbnail !== undefined && !thumbnail.error;
  const picture = useAuthenticatedMedia({
    url: onServer && !senderCopy ? url : "",
    mimeType: info.mimetype,
    size: info.size,
    encryptedFile,
    preview: !isSvg(info.mimetype),
  });
  const loaded = senderCopy ? thumbnail : picture;
  const shown = senderCopy && !localUrl ? info.thumbnail : { mimetype: info.mimetype, encryptedFile };
  const address = usePictureAddress(localUrl ?? loaded.blobUrl, shown?.mimetype);
  const [unreadable, setUnreadable] = useState<string>();

  function onError(): void {
    if (localUrl || loaded.retried) return setUnreadable(address);
    reportClientError("image-decode", new Error("A picture didn't decode"), {
      source: loaded.source,
      preview: loaded.isPreview,
      senderCopy,
      encrypted: shown?.encryptedFile !== undefined,
      mimetype: shown?.mimetype ?? null,
    });
    loaded.retry();
  }

  return {
    address,
    isWhole: localUrl !== undefined || (!senderCopy && !picture.isPreview),
    failed: address ? address === unreadable : !localUrl && (loaded.error !== null || !url),
    onError,
  };
}
