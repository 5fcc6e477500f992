/*
 * Draws the small faces of gallery items, as a button in the grid or as a compact image with a
 * label. Both forms share their attributes and the same face, which picks a picture or a video
 * component by message type. Only the grid form waits until it is near the view; the compact one
 * fetches as soon as it is mounted.
 */
import { ImageOff, LoaderCircle, Play } from "lucide-react";
import { useState } from "react";
import { useAuthenticatedMedia } from "../../app/media/useAuthenticatedMedia.ts";
import { usePicture } from "../../app/media/usePicture.ts";
import { useIsNear } from "../../app/ui/useIsNear.ts";
import { formatSeconds } from "../../app/values/formatSeconds.ts";
import { translate } from "../../text/translate.ts";
import { useThumbnail } from "../bodies/useThumbnail.ts";
import { fileOf, type GalleryItem } from "./galleryItems.ts";

interface FaceProps {
  item: GalleryItem;
  compact?: boolean;
}

/** A square of the grid. It is empty, and fetches nothing, while it is far from the view. */
export function MediaThumbnail({ item, onClick }: { item: GalleryItem; onClick(): void }) {
  const [ref, near] = useIsNear();
  // Opening fetches the picture again, and one that had failed is to get its share of that.
  const [openings, setOpenings] = useState(0);
  return (
    <button
      ref={ref}
      type="button"
      {...thumbnailAttributes(item)}
      onClick={() => {
        // The count is the key of the face, so raising it from 0 to 1 mounts a new one whose hooks
        // start afresh.
        setOpenings(openings + 1);
        onClick();
      }}
    >
      <span className="sr-only">{labelOf(item)}</span>
      {near && <Face key={openings} item={item} />}
    </button>
  );
}

export function CompactMediaThumbnail({ item }: { item: GalleryItem }) {
  return (
    <span role="img" aria-label={labelOf(item)} {...thumbnailAttributes(item)}>
      <Face item={item} compact />
    </span>
  );
}

const labelOf = ({ body }: GalleryItem) => translate("widgets.media.open", { name: body });

function thumbnailAttributes({ eventId, msgtype }: GalleryItem) {
  return {
    className: msgtype === "m.video" ? "media-thumbnail of-video" : "media-thumbnail",
    "data-testid": `media-thumbnail-${eventId}`,
  };
}

/**
 * Two components instead of one with a condition, so a video's square asks only for its thumbnail
 * and never for the video file.
 */
function Face(props: FaceProps) {
  return props.item.msgtype === "m.video" ? <VideoFace {...props} /> : <PictureFace {...props} />;
}

function PictureFace({ item, compact }: FaceProps) {
  const { blobUrl, error } = useAuthenticatedMedia(fileOf(item));
  const { address, failed } = usePicture(blobUrl);
  if (address) return <img src={address} alt="" decoding="async" draggable={false} />;
  // Fetching and decoding can fail separately, and either one ends the spinner.
  if (!failed && !error) return <LoaderCircle className="icon s14 spin" aria-hidden />;
  return compact ? (
    <ImageOff className="icon s14" aria-hidden />
  ) : (
    <span>{translate("widgets.media.unavailable")}</span>
  );
}

/**
 * A missing or failed poster is no error here: the grid square still shows its play mark and
 * length. The duration is divided by 1000 for the formatter, so 65000 becomes 65 seconds, and a
 * duration of 0 is still shown.
 */
function VideoFace({ item: { info }, compact }: FaceProps) {
  const poster = usePicture(useThumbnail(info.thumbnail).blobUrl).address;
  return (
    <>
      {poster && <img src={poster} alt="" draggable={false} />}
      {!compact && (
        <span className="mark">
          <Play className="icon s16" fill="currentColor" aria-hidden />
        </span>
      )}
      {!compact && info.duration !== undefined && <span className="length">{formatSeconds(info.duration / 1000)}</span>}
    </>
  );
}
