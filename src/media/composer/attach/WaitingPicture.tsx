/*
 * Shows a waiting picture as a small square that opens in the lightbox. The file becomes an object
 * URL in an effect, `usePicture` turns that into an address or a failure, and the lightbox gets
 * the same address. Until there is an address an empty square holds the place.
 */
import { type ReactNode, useEffect, useState } from "react";
import { inertBlob } from "../../../app/media/cache/inertBlob.ts";
import { usePicture } from "../../../app/media/usePicture.ts";
import { fileTitle } from "../../../model/files/shownFileName.ts";
import { translate } from "../../../text/translate.ts";
import { MediaLightbox } from "../../lightbox/MediaLightbox.tsx";

/**
 * The returned function is the effect's cleanup. It revokes the URL when the file changes or the
 * picture is unmounted, as an object URL would otherwise hold its blob in memory as long as the
 * page lives.
 */
function lendObjectUrl(file: File, take: (url: string) => void): () => void {
  const url = URL.createObjectURL(inertBlob(file));
  take(url);
  return () => URL.revokeObjectURL(url);
}

/** `otherwise` shows for what the page can't draw. */
export function WaitingPicture({ file, otherwise }: { file: File; otherwise: ReactNode }) {
  const [objectUrl, setObjectUrl] = useState<string>();
  const [open, setOpen] = useState(false);
  const { address, failed } = usePicture(objectUrl);
  useEffect(() => lendObjectUrl(file, setObjectUrl), [file]);

  if (failed) return otherwise;
  const name = fileTitle(file.name);
  if (!address) return <span className="square" />;
  return (
    <>
      <button
        type="button"
        className="square"
        aria-label={translate("widgets.attach.open", { name })}
        onClick={() => setOpen(true)}
        data-testid="button-open-attachment"
      >
        <img src={address} alt="" draggable={false} />
      </button>
      {open && (
        <MediaLightbox
          type="image"
          media={{ url: "", body: name, info: { mimetype: file.type, size: file.size } }}
          loadedUrl={address}
          local
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}
