/*
 * Shows a picture in a frame that opens the lightbox, or a frame of the same size with a spinner
 * or an error while there is nothing to draw. useShownPicture picks the address, with the local
 * file of a pending upload first. A picture that the browser can't draw is handed to FileContent,
 * where it can still be downloaded.
 */
import { CircleExclamationPoint, LoaderCircle, Maximize2 } from "lucide-react";
import { useState } from "react";
import { isMxc } from "../../app/media/mxcToAuthenticatedUrl.ts";
import type { FileMessage } from "../../model/files/fileViewerStore.ts";
import { isOnItsWay, type MediaContent } from "../../model/files/readMediaContent.ts";
import { translate } from "../../text/translate.ts";
import { usePendingUpload } from "../attachments/pendingUploadsStore.ts";
import { DownloadButton } from "../downloads/DownloadButton.tsx";
import { MediaLightbox } from "../lightbox/MediaLightbox.tsx";
import { FileContent } from "./FileContent.tsx";
import { pictureBoxSize } from "./mediaSizes.ts";
import { useShownPicture } from "./useShownPicture.ts";

export function ImageContent({ media, message }: { media: MediaContent; message: FileMessage }) {
  const { url, body, info } = media;
  const upload = usePendingUpload(url, message.eventId);
  const { address, size, isWhole, undrawable, failed } = useShownPicture(media, upload?.localBlobUrl);
  const [open, setOpen] = useState(false);
  // The message's own dimensions come first, then those of the upload, then the measured ones, so
  // the frame can have its final size before the picture loads. A width or height of 0 counts as
  // unknown. For 4000 × 3000 the scale is 280 / 4000 = 0.07, which gives 280 × 210.
  const box = pictureBoxSize(info.w && info.h ? info : (upload?.dimensions ?? size));
  const uploading = upload?.status === "uploading";
  const waitingText = isOnItsWay(url) ? "widgets.message.uploadingImage" : "widgets.message.loadingImage";

  // This return has to stay below the hooks, since React needs the same hooks in the same order on
  // each render.
  if (undrawable) return <FileContent media={media} message={message} />;
  // An address wins over a failure. The button is only marked as disabled during an upload and
  // still takes clicks, so its handler keeps the lightbox shut. The lightbox gets the loaded
  // address only if that is the whole picture; a preview would otherwise pass for the original.
  return (
    <>
      {address ? (
        <button
          type="button"
          className="photo"
          style={box}
          aria-label={translate("widgets.message.openFile", { name: body })}
          aria-disabled={uploading}
          onClick={() => setOpen(!uploading)}
          data-testid={upload ? `image-pending-${body}` : `image-${body}`}
        >
          <img src={address} alt={body} draggable={false} />
          {uploading ? (
            <span className="shade">
              <LoaderCircle className="icon spin" aria-hidden />
              {translate("widgets.message.uploading")}
            </span>
          ) : (
            <span className="shade on-hover">
              <Maximize2 className="icon" aria-hidden />
            </span>
          )}
        </button>
      ) : (
        <div className="photo absent" style={box}>
          {failed ? (
            <CircleExclamationPoint className="icon" aria-hidden />
          ) : (
            <LoaderCircle className="icon spin" aria-hidden />
          )}
          {translate(failed ? "widgets.message.photoFailed" : waitingText)}
          {failed && isMxc(url) && (
            <DownloadButton
              url={url}
              name={body}
              mimeType={info.mimetype}
              size={info.size}
              encryptedFile={media.encryptedFile}
              testId="button-download-photo"
            />
          )}
        </div>
      )}
      {open && (
        <MediaLightbox
          type="image"
          media={media}
          loadedUrl={isWhole ? address : undefined}
          local={isOnItsWay(url)}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}
