/*
 * Draws one file of the gallery as a list row with two separate buttons: the wide one opens the
 * file through the parent, the small one runs the download. The download hook supplies the state,
 * progress and labels for both, and both are disabled while the file's address counts as on its
 * way.
 */
import { FileName } from "../../model/files/FileName.tsx";
import { FileTypeBadge } from "../../model/files/FileTypeBadge.tsx";
import { formatFileSize } from "../../model/files/formatFileSize.ts";
import { isOnItsWay } from "../../model/files/readMediaContent.ts";
import { APP_LOCALE } from "../../text/setup.ts";
import { DownloadStatusIcon } from "../downloads/DownloadStatusIcon.tsx";
import { useFileDownload } from "../downloads/useFileDownload.ts";
import { fileOf, formatMoment, type GalleryItem } from "./galleryItems.ts";

const DATE = new Intl.DateTimeFormat(APP_LOCALE, { dateStyle: "medium" });

export function MediaFileRow({ item, onOpen }: { item: GalleryItem; onOpen(): void }) {
  const { url, body, info, eventId, timestamp } = item;
  const { state, progress, status, actionLabel, activate } = useFileDownload(fileOf(item));
  // Only an undefined size falls back to the date, so a size of 0 is still shown as a size. The
  // date can come back empty for an impossible timestamp, and the filter below then drops it
  // together with its separator.
  const fact = info.size === undefined ? formatMoment(DATE, timestamp) : formatFileSize(info.size);
  return (
    <li className="media-file-row">
      <button type="button" disabled={isOnItsWay(url)} onClick={onOpen} data-testid={`media-thumbnail-${eventId}`}>
        <FileTypeBadge name={body} />
        <span className="words">
          <FileName name={body} />
          <small className={state === "failed" ? "cut text-danger" : "cut"}>
            {[fact, status].filter(Boolean).join(" · ")}
          </small>
        </span>
      </button>
      <button
        type="button"
        className="icon-button"
        aria-label={actionLabel}
        aria-busy={state === "saving"}
        disabled={isOnItsWay(url)}
        onClick={() => void activate()}
        data-file-state={state}
        data-testid={`media-file-download-${eventId}`}
      >
        <DownloadStatusIcon state={state} progress={progress} />
      </button>
    </li>
  );
}
