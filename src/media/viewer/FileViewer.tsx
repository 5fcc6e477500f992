/*
 * Shows one file with a header above and its content below. The kind found from name and type
 * decides what is loaded, and the loaded content in turn decides which controls appear: the line
 * count, the switch between made view and source, and the button for the browser. State that both
 * halves need is held here: the body reports a PDF's page count up, and the header shows it.
 */
import { WifiOff } from "lucide-react";
import { useMemo, useRef, useState } from "react";
import { isIOS } from "../../app/platform.ts";
import { detectFileKind, isTooLargeToPreview } from "../../model/files/fileKinds.ts";
import type { ViewerFile } from "../../model/files/fileViewerStore.ts";
import { translate } from "../../text/translate.ts";
import { useFileDownload } from "../downloads/useFileDownload.ts";
import { FileViewerBody } from "./FileViewerBody.tsx";
import { FileViewerHeader } from "./FileViewerHeader.tsx";
import { openPageInBrowser } from "./html/openPageInBrowser.ts";
import { countTextLines } from "./text/fileText.ts";
import { useFileContent } from "./useFileContent.ts";
import { useViewerKeys } from "./useViewerKeys.ts";

export interface FileViewerProps {
  file: ViewerFile;
  onClose(): void;
  wide?: boolean;
  onToggleWide?: () => void;
}

/** One file of a chat, inside the app. Made anew for each file. */
export function FileViewer(props: FileViewerProps) {
  const { file, onClose } = props;
  const kind = detectFileKind(file.name, file.mimeType);
  const tooLarge = kind !== null && isTooLargeToPreview(file.size, kind.kind);
  // A file too large to preview is passed on without a kind, just like one of unknown kind. The
  // body checks both cases before it looks at the content.
  const content = useFileContent(file, tooLarge ? undefined : kind?.kind);
  const download = useFileDownload(file);
  const [asSource, setAsSource] = useState(false);
  // Undefined until the body has counted the pages, and for files without any; the header then
  // leaves the number out.
  const [pages, setPages] = useState<number>();
  // The scrolling element, handed to the key handling together with the way to close.
  const body = useRef<HTMLDivElement>(null);
  useViewerKeys(body, onClose);

  const text = content.state === "text" ? content.text : undefined;
  // Counted again only when text or kind changes, not when the view is switched. Other kinds give
  // 0, which the header leaves out.
  const lines = useMemo(() => (text !== undefined && kind?.kind === "code" ? countTextLines(text) : 0), [text, kind]);
  // Set only once an HTML file's text has arrived, so the browser button and the note about the
  // page wait for it.
  const html = kind?.kind === "html" ? text : undefined;
  const made = html === undefined ? "formatted" : "page";
  // Code and plain text have just one view, so they get no switch.
  const hasSource = text !== undefined && (kind?.kind === "html" || kind?.kind === "markdown");

  return (
    <section
      className="file-viewer"
      aria-label={file.name}
      data-testid="file-viewer"
      data-file-kind={kind?.kind ?? "none"}
    >
      <FileViewerHeader
        {...props}
        lines={lines}
        pages={pages}
        download={file.blob ? undefined : download}
        onOpenInBrowser={html === undefined || isIOS() ? undefined : () => void openPageInBrowser(file, html)}
      />
      {hasSource && (
        <div className="views">
          <div className="segments" role="radiogroup" aria-label={translate("widgets.fileViewer.showAs")}>
            {([made, "source"] as const).map((view) => (
              <button
                key={view}
                type="button"
                role="radio"
                aria-checked={asSource === (view === "source")}
                onClick={() => setAsSource(view === "source")}
              >
                {translate(`widgets.fileViewer.views.${view}`)}
              </button>
            ))}
          </div>
          {html !== undefined && !asSource && (
            <p data-testid="file-viewer-page-note">
              <WifiOff className="icon s14" aria-hidden />
              {translate("widgets.fileViewer.pageNote")}
            </p>
          )}
        </div>
      )}
      <div ref={body} className="body" tabIndex={0} data-scrolls data-testid="file-viewer-body">
        <FileViewerBody
          kind={kind}
          tooLarge={tooLarge}
          content={content}
          asSource={asSource}
          onPages={setPages}
          onDownload={file.blob ? undefined : () => void download.activate()}
        />
      </div>
    </section>
  );
}
