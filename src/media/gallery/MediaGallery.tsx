/*
 * Splits a chat's items into a grid of pictures and videos and a list of files, and opens one of
 * them at a time. The only state is the id of the open item; the item, its pages and its index are
 * worked out again on each render. A step in the lightbox therefore just sets another id.
 */
import { Images } from "lucide-react";
import { useState } from "react";
import { useCloseOnBack } from "../../app/native/useCloseOnBack.ts";
import { EmptyState } from "../../app/ui/EmptyState.tsx";
import { detectFileKind } from "../../model/files/fileKinds.ts";
import { viewFileOfMessage } from "../../model/files/fileViewerStore.ts";
import { translate } from "../../text/translate.ts";
import { type GalleryItem, isVisual } from "./galleryItems.ts";
import { GalleryLightbox } from "./GalleryLightbox.tsx";
import { MediaFileRow } from "./MediaFileRow.tsx";
import { MediaThumbnail } from "./MediaThumbnail.tsx";

/** The pictures, videos and files of a chat. */
export function MediaGallery({ items }: { items: readonly GalleryItem[] }) {
  const [openId, setOpenId] = useState<string>();
  // Looked up by id, so the lightbox follows a list that changes, and closes by itself when the
  // item is no longer in it.
  const open = items.find(({ id }) => id === openId);
  const close = () => setOpenId(undefined);
  // Has to stay above the early return for an empty list, since hooks must run on every render.
  useCloseOnBack(open !== undefined, close);

  if (items.length === 0) {
    return (
      <EmptyState
        icon={Images}
        title={translate("widgets.media.emptyTitle")}
        description={translate("widgets.media.emptyHint")}
      />
    );
  }

  function openFile(item: GalleryItem): void {
    // A file of a recognised kind goes to the file viewer and leaves openId alone. Any other opens
    // in the lightbox as a download card.
    if (detectFileKind(item.body, item.info.mimetype)) viewFileOfMessage(item, item);
    else setOpenId(item.id);
  }

  const visual = items.filter(isVisual);
  const files = items.filter((item) => !isVisual(item));
  // A file is its own only page, so it reads 1 / 1 and has no neighbours. Pictures and videos page
  // through the grid's order.
  const pages = open && !isVisual(open) ? [open] : visual;
  const index = open ? pages.indexOf(open) : -1;
  return (
    <div className="media-gallery" data-testid="media-gallery-grid">
      {visual.length > 0 && (
        <section>
          <h3 className="caption">{translate("widgets.media.visual")}</h3>
          <div className="squares">
            {visual.map((item) => (
              <MediaThumbnail key={item.id} item={item} onClick={() => setOpenId(item.id)} />
            ))}
          </div>
        </section>
      )}
      {files.length > 0 && (
        <section>
          <h3 className="caption">{translate("widgets.media.files")}</h3>
          <ul>
            {files.map((item) => (
              <MediaFileRow key={item.id} item={item} onOpen={() => openFile(item)} />
            ))}
          </ul>
        </section>
      )}
      {open && (
        <GalleryLightbox
          item={open}
          index={index}
          count={pages.length}
          onClose={close}
          onPrevious={() => setOpenId((pages[index - 1] ?? open).id)}
          onNext={() => setOpenId((pages[index + 1] ?? open).id)}
        />
      )}
    </div>
  );
}
