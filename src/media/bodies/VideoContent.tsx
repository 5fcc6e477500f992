/*
 * Shows a video as a still tile with its poster, a mark for the upload's state and a label, and
 * opens the lightbox on a click. Nothing here fetches the video itself; the tile only watches the
 * progress of a download that runs elsewhere. Numbers of a pending upload go before those of the
 * message.
 */
import { CircleExclamationPoint, LoaderCircle, Play } from "lucide-react";
import { useState, useSyncExternalStore } from "react";
import { getMediaDownloadProgress, watchMediaDownloads } from "../../app/media/cache/mediaDownloads.ts";
import { usePicture } from "../../app/media/usePicture.ts";
import { isOnItsWay, type MediaBodyProps } from "../../model/files/readMediaContent.ts";
import { translate } from "../../text/translate.ts";
import { usePendingUpload } from "../attachments/pendingUploadsStore.ts";
import { MediaLightbox } from "../lightbox/MediaLightbox.tsx";
import { formatMediaDuration } from "./formatMediaDuration.ts";
import { videoTileSize } from "./mediaSizes.ts";
import { useThumbnail } from "./useThumbnail.ts";

export function VideoContent({ media, eventId }: MediaBodyProps) {
  const { url, body, info } = media;
  const upload = usePendingUpload(url, eventId);
  const thumbnail = useThumbnail(info.thumbnail);
  // React compares the snapshots by identity, so the tile renders again only when the progress of
  // this url changes.
  const downloaded = useSyncExternalStore(watchMediaDownloads, () => getMediaDownloadProgress(url));
  const [open, setOpen] = useState(false);

  const poster = usePicture(upload?.posterUrl ?? thumbnail.blobUrl).address;
  // After the upload ends, its entry may still exist, so the status decides and not the entry.
  const progress = upload?.status === "uploading" ? upload.progress : downloaded;
  const length = info.duration ? formatMediaDuration(info.duration) : "";
  // Null means that nothing is running, while 0 is a real value and shows as "0%". A progress of
  // 0.256 reads "26%"; without one, a duration of 65000 ms reads "1:05", and an unknown duration
  // leaves the label out.
  const label = progress === null ? length : `${Math.round(progress * 100)}%`;

  // The play mark comes back with the status "complete", even while the upload entry remains. A
  // video of 1920 × 1080 gets a tile of 220 × 124.
  return (
    <>
      <button
        type="button"
        className="video-tile"
        style={videoTileSize(upload?.dimensions ?? info)}
        aria-label={translate("widgets.message.openFile", { name: body })}
        disabled={isOnItsWay(url)}
        onClick={() => setOpen(true)}
        data-testid={`video-${body}`}
      >
        {poster && <img src={poster} alt="" draggable={false} />}
        <span className="mark">
          {upload?.status === "uploading" && <LoaderCircle className="icon spin" aria-hidden />}
          {upload?.status === "failed" && <CircleExclamationPoint className="icon" aria-hidden />}
          {(!upload || upload.status === "complete") && <Play className="icon" fill="currentColor" aria-hidden />}
        </span>
        {label && <span className="length">{label}</span>}
      </button>
      {open && <MediaLightbox type="video" media={media} poster={poster} onClose={() => setOpen(false)} />}
    </>
  );
}
