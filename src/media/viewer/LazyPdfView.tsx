import { lazyModule } from "../../app/waiting/lazyModule.ts";
import { translate } from "../../text/translate.ts";
import type { PdfViewProps } from "../pdf/PdfView.tsx";
import { preparePdfWorker } from "../pdf/pdfWorker.ts";
import { BusyLine } from "./BusyLine.tsx";

const usePdfView = lazyModule(() => import("../pdf/PdfView.tsx"));

/** Lets the renderer arrive while the file does. Gives what to call when the file is closed. */
export function preloadPdfView(): () => void {
  usePdfView.preload();
  return preparePdfWorker();
}

export function LazyPdfView(props: PdfViewProps) {
  const { loaded, failed } = usePdfView();
  if (loaded) return <loaded.PdfView {...props} />;
  return failed ? props.notLoaded : <BusyLine text={translate("widgets.fileViewer.opening")} />;
}
