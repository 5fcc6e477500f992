/*
 * Shows one gallery item on a stage that can be swiped to its neighbours. The swipe hook supplies
 * the pointer handlers and the moving style, while the inner component settles on an address and
 * draws a picture, a video or a card with a download link. A zoomable picture reports back through
 * setZoomed, and that is how a pinch or a pan takes the finger away from swiping.
 */
import { File, LoaderCircle } from "lucide-react";
import { useState } from "react";
import { useAuthenticatedMedia } from "../../app/media/useAuthenticatedMedia.ts";
import { useMediaStream } from "../../app/media/useMediaStream.ts";
import { usePicture } from "../../app/media/usePicture.ts";
import { nativeSaveClickHandler } from "../../app/native/saveFile.ts";
import { translate } from "../../text/translate.ts";
import { useThumbnail } from "../bodies/useThumbnail.ts";
import { LightboxVideo } from "../lightbox/LightboxVideo.tsx";
import { ZoomableImage } from "../lightbox/ZoomableImage.tsx";
import { fileOf, type GalleryItem } from "./galleryItems.ts";
import { type Neighbours, useSwipe } from "./useSwipe.ts";

/** Made anew for each item, so that no zoom and no swipe carries over. */
export function LightboxStage({ item, ...neighbours }: Neighbours & { item: GalleryItem }) {
  const { handlers, style, setZoomed } = useSwipe(neighbours);
  return (
    <div className="stage" {...handlers} data-testid="lightbox-stage">
      <div style={style}>
        <Shown item={item} onZoomingChange={setZoomed} />
      </div>
    </div>
  );
}

function Shown({ item, onZoomingChange }: { item: GalleryItem; onZoomingChange(zooming: boolean): void }) {
  const { url, body, info, msgtype, encryptedFile } = item;
  const isVideo = msgtype === "m.video";
  // Only an unencrypted video is offered for streaming. The fetch below is handed the item's file
  // only when no stream is active.
  const stream = useMediaStream(isVideo && !encryptedFile ? url : undefined);
  const fetched = useAuthenticatedMedia(stream.active ? { url: "" } : fileOf(item));
  const isPicture = msgtype === "m.image";
  const picture = usePicture(isPicture ? fetched.blobUrl : undefined);
  const poster = usePicture(useThumbnail(isVideo ? info.thumbnail : undefined).blobUrl).address;
  const source = isPicture ? picture.address : (stream.streamUrl ?? fetched.blobUrl);
  // Holds the address that failed instead of a flag, so a different source still gets its own try.
  const [unreadable, setUnreadable] = useState<string>();

  // A fetch error counts only while there is no source. Once there is one, only the player's
  // rejection of that same address counts.
  if (picture.failed || (source ? source === unreadable : fetched.error))
    return <p role="alert">{translate("widgets.media.loadFailed")}</p>;
  if (!source) return <LoaderCircle className="icon s28 spin" aria-hidden />;
  if (isVideo) {
    const onError = stream.active ? stream.onStreamError : () => setUnreadable(source);
    const video = { src: source, poster, streaming: stream.active, onError };
    // The key gives each address a new player, whose buffering state starts over.
    return <LightboxVideo key={source} {...video} testId="lightbox-video" />;
  }
  if (isPicture) {
    const shown = { src: source, alt: body, onZoomingChange };
    return <ZoomableImage {...shown} className="media" testId="lightbox-image" />;
  }
  return (
    <div className="file-card">
      <File className="size-16" strokeWidth={1} aria-hidden />
      <p>{body}</p>
      <a
        className="action primary"
        href={source}
        download={body}
        onClick={nativeSaveClickHandler(source, body, info.mimetype)}
      >
        {translate("widgets.media.download")}
      </a>
    </div>
  );
}
