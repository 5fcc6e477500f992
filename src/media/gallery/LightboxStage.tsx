import { File, LoaderCircle } from "lucide-react";
import { useState } from "react";
import { useAuthenticatedMedia } from "../../app/media/useAuthenticatedMedia.ts";
import { useMediaStream } from "../../app/media/useMediaStream.ts";
import { usePictureAddress } from "../../app/media/usePictureAddress.ts";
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
  const stream = useMediaStream(isVideo && !encryptedFile ? url : undefined);
  const fetched = useAuthenticatedMedia(stream.active ? { url: "" } : fileOf(item));
  const whole = usePictureAddress(fetched.blobUrl, msgtype === "m.image" ? info.mimetype : undefined);
  const poster = useThumbnail(isVideo ? info.thumbnail : undefined).blobUrl ?? undefined;
  const source = stream.streamUrl ?? whole;
  const [unreadable, setUnreadable] = useState<string>();
  const onError = stream.active ? stream.onStreamError : () => setUnreadable(source);

  if (source ? source === unreadable : fetched.error)
    return <p role="alert">{translate("widgets.media.loadFailed")}</p>;
  if (!source) return <LoaderCircle className="icon s28 spin" aria-hidden />;
  if (isVideo) {
    const video = { src: source, poster, streaming: stream.active, onError };
    return <LightboxVideo key={source} {...video} testId="lightbox-video" />;
  }
  if (msgtype === "m.image") {
    const picture = { src: source, alt: body, onError, onZoomingChange };
    return <ZoomableImage {...picture} className="media" testId="lightbox-image" />;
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
