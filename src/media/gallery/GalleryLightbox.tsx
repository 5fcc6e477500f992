/*
 * Draws one gallery item in a full-screen overlay with its sender, moment, download button and
 * counter. The parent owns the position: a step only calls back, and the next item arrives as
 * props. Arrow keys, the two buttons and swipes on the stage share one pair of callbacks, so a
 * callback left undefined at an end of the row switches off that direction for all of them.
 */
import { ChevronLeft, ChevronRight, X } from "lucide-react";
import { useEffect, useEffectEvent } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { memberNameAndAvatar } from "../../app/client/memberNames.ts";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { Overlay } from "../../app/ui/Overlay.tsx";
import { APP_LOCALE } from "../../text/setup.ts";
import { translate } from "../../text/translate.ts";
import { DownloadButton } from "../downloads/DownloadButton.tsx";
import { useOwnClicks } from "../lightbox/useOwnClicks.ts";
import { fileOf, formatMoment, type GalleryItem } from "./galleryItems.ts";
import { LightboxStage } from "./LightboxStage.tsx";

const MOMENT = new Intl.DateTimeFormat(APP_LOCALE, { dateStyle: "medium", timeStyle: "short" });

interface GalleryLightboxProps {
  item: GalleryItem;
  index: number;
  count: number;
  onClose(): void;
  onPrevious(): void;
  onNext(): void;
}

/** One item of the gallery over the whole screen, with the way to its neighbours. */
export function GalleryLightbox({ item, index, count, onClose, ...ways }: GalleryLightboxProps) {
  // With a count of 3, index 0 has no previous and index 2 has no next, because 2 < 2 is false. A
  // count of 1 leaves both undefined.
  const onPrevious = index > 0 ? ways.onPrevious : undefined;
  const onNext = index < count - 1 ? ways.onNext : undefined;
  const takeOwnClicks = useOwnClicks();
  // Without a client this compares with undefined, so the sender is then shown by member name.
  const isOwn = item.sender === getClient()?.getUserId();

  // On the window: a button that has just been disabled passes no key on.
  const onKey = useEffectEvent(({ key }: KeyboardEvent) => {
    if (key === "ArrowLeft") onPrevious?.();
    if (key === "ArrowRight") onNext?.();
  });
  // The listener is added once per mounting, and the effect event lets it reach the callbacks of
  // the latest render. With plain closures the keys would go on stepping from the item that was
  // open first.
  useEffect(() => {
    const listening = new AbortController();
    window.addEventListener("keydown", (event) => onKey(event), { signal: listening.signal });
    return () => listening.abort();
  }, []);

  return (
    <Overlay open variant="lightbox" title={item.body} onClose={onClose}>
      <div className="gallery-lightbox" onClickCapture={takeOwnClicks} data-testid="media-lightbox">
        <div className="edge">
          <IconButton
            icon={X}
            label={translate("widgets.media.close")}
            onClick={onClose}
            data-testid="button-close-lightbox"
          />
          <p>
            <b className="cut">
              {isOwn ? translate("widgets.media.you") : memberNameAndAvatar(item.sender, item.roomId).name}
            </b>
            <small>{formatMoment(MOMENT, item.timestamp)}</small>
          </p>
          <DownloadButton {...fileOf(item)} className="*:opacity-100" testId="button-download-media" />
        </div>
        <LightboxStage key={item.id} item={item} onPrevious={onPrevious} onNext={onNext} />
        <div className="edge justify-center">
          <IconButton
            icon={ChevronLeft}
            label={translate("widgets.media.previous")}
            disabled={!onPrevious}
            onClick={onPrevious}
            data-testid="button-previous-media"
          />
          <span className="counter" title={item.body} aria-live="polite">
            {index + 1} / {count}
          </span>
          <IconButton
            icon={ChevronRight}
            label={translate("widgets.media.next")}
            disabled={!onNext}
            onClick={onNext}
            data-testid="button-next-media"
          />
        </div>
      </div>
    </Overlay>
  );
}
