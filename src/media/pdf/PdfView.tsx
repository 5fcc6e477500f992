/*
 * Opens the bytes of a PDF and lays its pages out in a scrolling column with zoom controls. The
 * outer component turns bytes into an open document; the inner one holds page sizes, zoom and the
 * time the controls were asked for. Its order of start matters: the mounted scroller gives a
 * width, the width a zoom above 0, the zoom lets the pages render, and then they can be observed
 * to learn which are due. Buttons and gestures both change the zoom through zoomTo.
 */
import { type ReactNode, useCallback, useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import { translate } from "../../text/translate.ts";
import { BusyLine } from "../viewer/BusyLine.tsx";
import { listenForPdfGestures } from "./listenForPdfGestures.ts";
import { type OpenPdf, openPdf, readSizes } from "./openPdf.ts";
import { PdfControls } from "./PdfControls.tsx";
import { PdfPageCanvas } from "./PdfPageCanvas.tsx";
import { CSS_PX_PER_PDF_POINT } from "./pdfZoom.ts";
import { usePagesInView } from "./usePagesInView.ts";
import { usePdfZoom } from "./usePdfZoom.ts";
import type { Point } from "./zoomAnchor.ts";

export interface PdfViewProps {
  bytes: Uint8Array;
  onPages(count: number): void;
  onUnreadable(): void;
  /** Stands in its place when the renderer can't be had. */
  notLoaded: ReactNode;
}

export function PdfView({ bytes, onPages, onUnreadable, notLoaded }: PdfViewProps) {
  // The result is stored with the bytes it belongs to, so one for earlier bytes counts as none and
  // the busy line shows from the first render with new bytes. An entry without pdf means that the
  // renderer couldn't be had.
  const [opened, setOpened] = useState<{ of: Uint8Array; pdf?: OpenPdf }>();
  const tellPages = useEffectEvent(onPages);
  const tellUnreadable = useEffectEvent(onUnreadable);

  useEffect(() => {
    const closed = new AbortController();
    openPdf(bytes, closed.signal).then(
      (pdf) => {
        // Aborting can't take back a promise that has already settled, so both branches drop a
        // result that comes too late.
        if (closed.signal.aborted) return;
        setOpened({ of: bytes, pdf });
        if (pdf) tellPages(pdf.document.numPages);
      },
      (error: unknown) => {
        if (closed.signal.aborted) return;
        console.error("[PdfView] Failed to open PDF:", error);
        tellUnreadable();
      },
    );
    return () => closed.abort();
  }, [bytes]);

  if (opened?.of !== bytes) return <BusyLine text={translate("widgets.pdf.opening")} />;
  return opened.pdf ? <Pages {...opened.pdf} onUnreadable={onUnreadable} /> : notLoaded;
}

function Pages({ document, firstSizes, onUnreadable }: OpenPdf & Pick<PdfViewProps, "onUnreadable">) {
  const [sizes, setSizes] = useState(firstSizes);
  const [begun, setBegun] = useState(false);
  const begin = useCallback(() => setBegun(true), []);
  const tellUnreadable = useEffectEvent(onUnreadable);
  useEffect(() => {
    // The other sizes wait until the first page's drawing has ended. With 120 pages, 50 sizes are
    // there from the start and the column holds 50 pages until this read brings the rest; with 50
    // or fewer there is nothing left to read.
    if (!begun || firstSizes.length === document.numPages) return;
    readSizes(document, document.numPages).then(
      // New sizes would have the pages drawn again.
      (all) => setSizes([...firstSizes, ...all.slice(firstSizes.length)]),
      (error: unknown) => {
        // Closing the view destroys the document and makes outstanding reads fail, which says
        // nothing about the file.
        if (document.loadingTask.destroyed) return;
        console.error("[PdfView] Failed to open PDF:", error);
        tellUnreadable();
      },
    );
  }, [begun, document, firstSizes]);

  // State and not a ref: the hooks below have to run again once the element exists.
  const [scroller, setScroller] = useState<HTMLElement | null>(null);
  const column = useRef<HTMLDivElement>(null);
  // A fitted zoom follows the widest page known so far. If the later sizes bring one of 842 points
  // after 595, the zoom in a wide window falls from about 1.13 to 0.8.
  const widest = useMemo(() => sizes.reduce((most, { w }) => Math.max(most, w), 0), [sizes]);
  const { zoom, fitting, zoomPdfAround } = usePdfZoom(scroller, widest);
  // At zoom 0 the column is still empty and there would be no pages to observe. The count makes
  // the hook observe anew when later pages join.
  const { current, due } = usePagesInView(zoom > 0 ? scroller : null, sizes.length);
  const [controlsShownAt, setControlsShownAt] = useState<number>();
  // Each call gives a new time, which restarts the hiding timer of the controls.
  const showControls = () => setControlsShownAt(performance.now());
  const hideControls = () => setControlsShownAt(undefined);

  // The buttons give no point, which keeps the middle of the view in place; a gesture gives the
  // spot it was made at.
  function zoomTo(target: number | null, point?: Point): void {
    zoomPdfAround(target, point);
    showControls();
  }

  // The listeners are set up once for each scroller. These two let them reach the latest zoom and
  // zoomTo; setting them up again after a render would lose a gesture in progress.
  const zoomNow = useEffectEvent(() => zoom);
  const commit = useEffectEvent(zoomTo);
  useEffect(() => {
    if (!scroller || !column.current) return undefined;
    // The keys that scrolled the viewer around it are to scroll the pages.
    if (scroller.closest("[data-scrolls]:focus")) scroller.focus({ preventScroll: true });
    return listenForPdfGestures(scroller, column.current, { zoom: () => zoomNow(), commit: (...to) => commit(...to) });
  }, [scroller]);

  return (
    <>
      <div
        ref={setScroller}
        className="pdf-pages"
        tabIndex={0}
        onClick={controlsShownAt === undefined ? showControls : hideControls}
        // Hidden, the controls are no stops for the tab key.
        onKeyDown={({ key }) => key === "Enter" && showControls()}
        onKeyUp={({ key }) => key === "Tab" && showControls()}
        data-testid="file-viewer-pdf"
      >
        <div ref={column}>
          {zoom > 0 &&
            sizes.map((size, index) => (
              <PdfPageCanvas
                key={index}
                document={document}
                number={index + 1}
                size={size}
                width={Math.round(size.w * CSS_PX_PER_PDF_POINT * zoom)}
                due={due.has(index + 1)}
                onDone={index === 0 ? begin : undefined}
              />
            ))}
        </div>
      </div>
      <PdfControls
        shownAt={controlsShownAt}
        page={current}
        pageCount={document.numPages}
        zoom={zoom}
        fitting={fitting}
        onZoom={zoomTo}
        onHide={hideControls}
      />
    </>
  );
}
