/*
 * The bar above an opened file: its badge, name and a line of facts, then the buttons. A button
 * whose handler or download is not passed in is left out; only closing is always there. A downward
 * swipe that starts on the bar closes the viewer too, measured from the first touch to where the
 * finger lifts.
 */
import { ExternalLink, Maximize2, Minimize2, X } from "lucide-react";
import { useRef } from "react";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { formatRowTime } from "../../app/values/formatRowTime.ts";
import { FileTypeBadge } from "../../model/files/FileTypeBadge.tsx";
import type { ViewerFile } from "../../model/files/fileViewerStore.ts";
import { formatFileSize } from "../../model/files/formatFileSize.ts";
import { translate } from "../../text/translate.ts";
import { DownloadStatusIcon } from "../downloads/DownloadStatusIcon.tsx";
import type { FileDownload } from "../downloads/useFileDownload.ts";

const CLOSING_SWIPE_PX = 80;

interface FileViewerHeaderProps {
  file: ViewerFile;
  /** Of code. */
  lines?: number;
  pages?: number;
  download?: FileDownload;
  wide?: boolean;
  onToggleWide?: () => void;
  onOpenInBrowser?: () => void;
  onClose(): void;
}

export function FileViewerHeader(props: FileViewerHeaderProps) {
  const { file, download, wide, onToggleWide, onOpenInBrowser, onClose } = props;
  // Infinity means no known start: any end minus Infinity is far below the limit, so nothing
  // closes. It is a ref because a touch needs no new render.
  const touchedAt = useRef(Infinity);
  return (
    <header
      className="bar lined"
      onTouchStart={({ touches }) => (touchedAt.current = touches[0]?.clientY ?? Infinity)}
      onTouchEnd={({ changedTouches }) => {
        // A lifted finger is no longer in touches, only in changedTouches. From 100 down to 190 is
        // 90 pixels and closes; down to 180 is exactly 80 and does not. An upward swipe gives a
        // negative number.
        if ((changedTouches[0]?.clientY ?? 0) - touchedAt.current > CLOSING_SWIPE_PX) onClose();
      }}
    >
      <FileTypeBadge name={file.name} />
      <div className="words">
        <h2 className="cut" title={file.name}>
          {file.name}
        </h2>
        <p className="cut">{metaLine(props)}</p>
      </div>
      {onToggleWide && (
        <IconButton
          icon={wide ? Minimize2 : Maximize2}
          label={translate(wide ? "widgets.fileViewer.narrower" : "widgets.fileViewer.wider")}
          onClick={onToggleWide}
          data-testid="button-file-viewer-wide"
        />
      )}
      {onOpenInBrowser && (
        <IconButton
          icon={ExternalLink}
          label={translate("widgets.fileViewer.openInBrowser")}
          title={translate("widgets.fileViewer.openInBrowser")}
          onClick={onOpenInBrowser}
          data-testid="button-file-viewer-browser"
        />
      )}
      {download && (
        <button
          type="button"
          className="icon-button *:opacity-100"
          aria-label={translate("widgets.fileViewer.download")}
          title={download.status || undefined}
          onClick={() => void download.activate()}
          data-file-state={download.state}
          data-testid="button-file-viewer-download"
        >
          <DownloadStatusIcon state={download.state} progress={download.progress} />
        </button>
      )}
      <IconButton
        icon={X}
        label={translate("widgets.fileViewer.close")}
        onClick={onClose}
        data-testid="button-file-viewer-close"
      />
    </header>
  );
}

function metaLine({ file: { size, sender, timestamp }, lines, pages }: FileViewerHeaderProps): string {
  // What is absent becomes false, undefined or 0 and is filtered out below, so no separator is
  // left dangling. The size is compared with undefined because an empty file's 0 is worth showing,
  // while 0 lines means that none were counted.
  const parts = [
    size !== undefined && formatFileSize(size),
    lines && translate("widgets.fileViewer.lines", { count: lines }),
    pages && translate("widgets.fileViewer.pages", { count: pages }),
    sender,
    timestamp && formatRowTime(timestamp),
  ];
  return parts.filter(Boolean).join(" · ");
}
