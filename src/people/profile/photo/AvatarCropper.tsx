/*
 * Decodes a photo, lets the user move and scale it under a circle, and hands back the cut picture
 * together with its framing. The framing lives here as `wanted`; the stage and the zoom controls
 * only send changes to `reframe`, which keeps the circle inside the photo. Phones get a hint about
 * gestures instead of the zoom controls. Nothing is uploaded here: `onDone` passes the result on.
 */
import { Minus, Plus } from "lucide-react";
import { useEffect, useState } from "react";
import { inertBlob } from "../../../app/media/cache/inertBlob.ts";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { IconButton } from "../../../app/ui/IconButton.tsx";
import { Overlay, OverlayTitle } from "../../../app/ui/Overlay.tsx";
import { useIsMobileLayout } from "../../../app/ui/useIsMobileLayout.ts";
import { translate } from "../../../text/translate.ts";
import { CropStage } from "./CropStage.tsx";
import { cutAvatar } from "./cutAvatar.ts";
import { AVATAR_CROP_MAX_ZOOM, type AvatarFraming, clampFraming, WHOLE_PHOTO } from "./framing.ts";

/**
 * A factor, not a sum, so one step in and one step out cancel each other: 2 becomes 2.5 and then 2
 * again.
 */
const ZOOM_STEP = 1.25;

export interface AvatarCropperProps {
  photo: Blob;
  /**
   * Where an earlier crop left off. Read only on the first render, as the start of `wanted`.
   */
  framing?: AvatarFraming;
  onCancel(): void;
  onDone(picture: Blob, framing: AvatarFraming): void;
}

/** Lets the user choose the circle of a photo that becomes their avatar. */
export function AvatarCropper({ photo, framing: first = WHOLE_PHOTO, onCancel, onDone }: AvatarCropperProps) {
  const phone = useIsMobileLayout();
  const { image, unreadable } = useDecoded(photo);
  const [wanted, setWanted] = useState(first);
  const [cutting, setCutting] = useState(false);
  // The limits depend on the photo's size, so until it is decoded a framing passes through
  // unchanged.
  const clamp = (framing: AvatarFraming) => (image ? clampFraming(framing, image) : framing);
  const framing = clamp(wanted);
  // Clamps before the change, since the first framing may have been stored without a known size,
  // and after it, since the change may overshoot. In a photo of 800 by 400 at zoom 2, `cx` may go
  // down to 0.125; zooming out to 1 then pulls it in to 0.25. The updater form lets several
  // changes between two renders build on each other.
  const reframe = (change: (now: AvatarFraming) => Partial<AvatarFraming>) =>
    setWanted((before) => clamp({ ...clamp(before), ...change(clamp(before)) }));

  // Cuts with the clamped framing, the same that the stage shows. Without a picture `onDone` is
  // not called and the cropper stays open.
  async function finish(): Promise<void> {
    setCutting(true);
    const picture = image && (await cutAvatar(image, framing));
    setCutting(false);
    if (picture) onDone(picture, framing);
  }

  const title = translate("settings.profile.moveAndScale");
  return (
    <Overlay
      open
      onClose={onCancel}
      title={title}
      variant={phone ? "lightbox" : "dialog"}
      className={phone ? "pt-safe pb-safe" : undefined}
      visibleTitle
    >
      <OverlayTitle className="px-5 py-4 type-heading">{title}</OverlayTitle>
      {image ? (
        <CropStage image={image} framing={framing} reframe={reframe} />
      ) : (
        <div className="crop-stage">
          {unreadable && (
            <p role="alert" className="dark w-4/5 -translate-1/2 text-center text-dimmed">
              {translate("settings.profile.photoUnreadable")}
            </p>
          )}
        </div>
      )}
      {phone ? (
        <p className="pt-4 text-center type-note text-dimmed">{translate("settings.profile.moveAndScaleHint")}</p>
      ) : (
        <ZoomControls zoom={framing.zoom} onZoom={(zoom) => reframe(() => ({ zoom }))} />
      )}
      <div className="flex justify-end gap-2 p-4">
        <ActionButton onClick={onCancel}>{translate("settings.cancel")}</ActionButton>
        <ActionButton tone="primary" disabled={!image} busy={cutting} onClick={() => void finish()}>
          {translate("settings.profile.done")}
        </ActionButton>
      </div>
    </Overlay>
  );
}

/**
 * May ask for a zoom beyond the limits, which `reframe` corrects: at 1 the minus button asks for
 * 0.8 and gets 1.
 */
function ZoomControls({ zoom, onZoom }: { zoom: number; onZoom(zoom: number): void }) {
  return (
    <div className="flex items-center gap-2 px-3 pt-3">
      <IconButton icon={Minus} label={translate("settings.profile.zoomOut")} onClick={() => onZoom(zoom / ZOOM_STEP)} />
      <input
        type="range"
        className="flex-1 accent-primary"
        aria-label={translate("settings.profile.zoom")}
        min={1}
        max={AVATAR_CROP_MAX_ZOOM}
        step={0.01}
        value={zoom}
        onChange={(event) => onZoom(event.target.valueAsNumber)}
      />
      <IconButton icon={Plus} label={translate("settings.profile.zoomIn")} onClick={() => onZoom(zoom * ZOOM_STEP)} />
    </div>
  );
}

/** The photo as an image that stands nowhere in the page, and so keeps its own size. */
function useDecoded(photo: Blob): { image?: HTMLImageElement; unreadable?: boolean } {
  const [decoded, setDecoded] = useState({});
  // Listens before setting the address, so that neither outcome can be missed. The result is
  // replaced only when the next photo has loaded or failed.
  useEffect(() => {
    const image = new Image();
    const watch = new AbortController();
    image.addEventListener("load", () => setDecoded({ image }), { signal: watch.signal });
    image.addEventListener("error", () => setDecoded({ unreadable: true }), { signal: watch.signal });
    image.src = URL.createObjectURL(inertBlob(photo));
    // The abort keeps a late event of an old photo from replacing the new one. The address is
    // released only here, because CropStage shows the same `image.src` in an element of its own.
    return () => {
      watch.abort();
      URL.revokeObjectURL(image.src);
    };
  }, [photo]);
  return decoded;
}
