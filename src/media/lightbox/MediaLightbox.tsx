/*
 * Shows a single picture or video over the whole screen, from an address that is already loaded, a
 * stream or a fetched file. The hooks run in that order of preference, each one getting its real
 * input only when the earlier ways don't apply. Their results come down to one source and one
 * failed flag, which decide between the loading or failure text, the zoomable picture and the
 * player. Clicks and touches are kept from the message behind it.
 */
import { LoaderCircle, X } from "lucide-react";
import { type SyntheticEvent, useState } from "react";
import { useAuthenticatedMedia } from "../../app/media/useAuthenticatedMedia.ts";
import { useMediaStream } from "../../app/media/useMediaStream.ts";
import { usePicture } from "../../app/media/usePicture.ts";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { Overlay } from "../../app/ui/Overlay.tsx";
import type { MediaContent } from "../../model/files/readMediaContent.ts";
import { translate } from "../../text/translate.ts";
import { DownloadButton } from "../downloads/DownloadButton.tsx";
import { LightboxVideo } from "./LightboxVideo.tsx";
import { useOwnClicks } from "./useOwnClicks.ts";
import { ZoomableImage } from "./ZoomableImage.tsx";

interface MediaLightboxProps {
  type: "image" | "video";
  media: MediaContent;
  /** An address that holds the whole media already. */
  loadedUrl?: string;
  poster?: string;
  /** A file that isn't on the server: there is nothing to save. */
  local?: boolean;
  onClose(): void;
}

/** React hands events up to the message that opened the lightbox, which would take them for gestures on itself. */
const keepInside = (event: SyntheticEvent) => event.stopPropagation();

/** One picture or video over the whole screen. */
export function MediaLightbox({ type, media, loadedUrl, poster, local = false, onClose }: MediaLightboxProps) {
  const { url, body, encryptedFile, info } = media;
  const file = { url, mimeType: info.mimetype, size: info.size, encryptedFile };
  // Streaming is for a video that is neither encrypted nor loaded already. An encrypted one has to
  // be fetched as a whole.
  const stream = useMediaStream(type === "video" && !encryptedFile && !loadedUrl ? url : undefined);
  const fetched = useAuthenticatedMedia(loadedUrl || stream.active ? { url: "" } : file);
  const whole = loadedUrl ?? fetched.blobUrl;
  const picture = usePicture(type === "image" ? whole : undefined);
  // A picture uses only the address its picture hook gives, while a video prefers the stream to
  // the whole file.
  const source = type === "image" ? picture.address : (stream.streamUrl ?? whole);
  const takeOwnClicks = useOwnClicks();
  const [unreadable, setUnreadable] = useState<string>();
  // With a source, only a player error on that same address counts as a failure, so an older fetch
  // error can't hide a video that has one. Without a source, a fetch error fails it, and so does
  // having neither a url nor a loaded address, which would otherwise show the loading text for
  // good.
  const failed = picture.failed || (source ? source === unreadable : fetched.error !== null || !(url || loadedUrl));
  // A stream's error goes to the stream hook and does not mark the address as unreadable.
  const onError = stream.active ? stream.onStreamError : () => setUnreadable(source ?? undefined);

  return (
    <Overlay open variant="lightbox" title={body} onClose={onClose}>
      <div
        className="lightbox"
        onClickCapture={takeOwnClicks}
        onClick={(event) => {
          keepInside(event);
          // Only a click on the backdrop element itself closes. One on the picture, the name or
          // the buttons bubbles up here with another target.
          if (event.target === event.currentTarget) onClose();
        }}
        onPointerDown={keepInside}
        onTouchStart={keepInside}
        onContextMenu={keepInside}
        onDoubleClick={keepInside}
        data-testid="media-viewer-overlay"
      >
        <div className="stage">
          {!source || failed ? (
            <>
              {poster && !failed && <img className="media opacity-60" src={poster} alt="" />}
              <p role="status" data-testid="viewer-loading">
                {!failed && <LoaderCircle className="icon s24 spin" aria-hidden />}
                {failed ? translate(`widgets.message.viewerFailed.${type}`) : loadingText(fetched.progress)}
              </p>
            </>
          ) : type === "image" ? (
            <ZoomableImage src={source} alt={body} className="media" testId="viewer-image" />
          ) : (
            <LightboxVideo key={source} src={source} poster={poster} streaming={stream.active} onError={onError} />
          )}
        </div>
        <div className="controls">
          {!local && (
            <DownloadButton {...file} name={body} streamUrl={stream.streamUrl} testId="button-download-viewer" />
          )}
          <IconButton
            icon={X}
            label={translate("widgets.message.close")}
            className="rounded-full"
            onClick={onClose}
            data-testid="button-close-viewer"
          />
        </div>
        {body && <p className="name cut">{body}</p>}
      </div>
    </Overlay>
  );
}

/**
 * Progress is a fraction, so 0.426 reads as 43 percent. Null means that no share is known, while 0
 * still shows as a percentage.
 */
function loadingText(progress: number | null): string {
  if (progress === null) return translate("widgets.message.loading");
  return translate("widgets.message.loadingPercent", { percent: Math.round(progress * 100) });
}
