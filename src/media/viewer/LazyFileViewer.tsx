/*
 * Shows a bar with a close button until the viewer's module has arrived, then hands all props on
 * to the viewer. If loading fails, a notice with a retry button joins the bar. Meanwhile the PDF
 * renderer is fetched too when the file is a PDF small enough to preview.
 */
import { WifiOff, X } from "lucide-react";
import { useEffect } from "react";
import { EmptyState } from "../../app/ui/EmptyState.tsx";
import { HeaderBar } from "../../app/ui/HeaderBar.tsx";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { lazyModule } from "../../app/waiting/lazyModule.ts";
import { detectFileKind, isTooLargeToPreview } from "../../model/files/fileKinds.ts";
import { translate } from "../../text/translate.ts";
import type { FileViewerProps } from "./FileViewer.tsx";
import { preloadPdfView } from "./LazyPdfView.tsx";

const useViewer = lazyModule(() => import("./FileViewer.tsx"));

/** The file viewer, loaded on first use. */
export function LazyFileViewer(props: FileViewerProps) {
  const { url, name, mimeType, size } = props.file;
  const { loaded, failed, retry } = useViewer();
  const isPdf = detectFileKind(name, mimeType)?.kind === "pdf" && !isTooLargeToPreview(size, "pdf");
  // The function that preloadPdfView returns becomes the effect's cleanup, so it runs on unmount
  // or when isPdf turns false.
  useEffect(() => (isPdf ? preloadPdfView() : undefined), [isPdf]);

  // A file with another url, name or size gets a new key, so the viewer mounts afresh and keeps no
  // state of the file before.
  if (loaded) return <loaded.FileViewer key={`${url} ${name} ${size}`} {...props} />;
  return (
    <div className="file-viewer">
      <HeaderBar className="justify-end">
        <IconButton icon={X} label={translate("widgets.fileViewer.close")} onClick={props.onClose} />
      </HeaderBar>
      {failed && (
        <EmptyState
          icon={WifiOff}
          title={translate("widgets.fileViewer.cantShow")}
          description={translate("chats.notLoaded")}
          action={{ label: translate("chats.retry"), onClick: retry }}
        />
      )}
    </div>
  );
}
