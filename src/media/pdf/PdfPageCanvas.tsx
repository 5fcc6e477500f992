import type { PDFDocumentProxy } from "pdfjs-dist/legacy/build/pdf.mjs";
import { memo, useEffect, useRef } from "react";
import { translate } from "../../text/translate.ts";
import type { PageSize } from "./openPdf.ts";
import { pixelRatioFor } from "./pdfZoom.ts";

interface PdfPageCanvasProps {
  document: PDFDocumentProxy;
  number: number;
  size: PageSize;
  width: number;
  /** Near enough to be drawn. Any other page is an empty box of its size. */
  due: boolean;
  /** A drawing has ended, well or not. */
  onDone?: () => void;
}

export const PdfPageCanvas = memo(function PdfPageCanvas(props: PdfPageCanvasProps) {
  const { document, number, size, width, due, onDone } = props;
  const ref = useRef<HTMLDivElement>(null);

  useEffect(() => {
    const box = ref.current;
    if (!box || !due || width <= 0) return undefined;
    const outdated = new AbortController();
    drawPage(box, { document, number, size, width }, outdated.signal)
      .catch((error: unknown) => {
        // The page stays as it was, and the others go on.
        if (!outdated.signal.aborted) console.error(`[PdfView] Failed to draw page ${number}:`, error);
      })
      .finally(onDone);
    return () => outdated.abort();
  }, [document, number, size, width, due, onDone]);

  useEffect(() => {
    const box = ref.current;
    if (!box || !due) return undefined;
    return () => {
      show(box, undefined);
      if (!document.loadingTask.destroyed) void document.getPage(number).then((page) => page.cleanup());
    };
  }, [document, number, due]);

  return (
    <div
      ref={ref}
      role="img"
      aria-label={translate("widgets.pdf.page", { number })}
      style={{ width, aspectRatio: `${size.w} / ${size.h}` }}
      data-page={number}
    />
  );
});

/** Into a canvas of its own: the old one stays on screen until this one is complete. */
async function drawPage(box: HTMLElement, wanted: Omit<PdfPageCanvasProps, "due">, outdated: AbortSignal) {
  const { size, width } = wanted;
  const page = await wanted.document.getPage(wanted.number);
  outdated.throwIfAborted();
  const ratio = pixelRatioFor(width, (width * size.h) / size.w, devicePixelRatio);
  const viewport = page.getViewport({ scale: (width / size.w) * ratio });
  const canvas = document.createElement("canvas");
  canvas.width = Math.max(1, Math.floor(viewport.width));
  canvas.height = Math.max(1, Math.floor(viewport.height));
  try {
    const task = page.render({ canvas, viewport });
    outdated.addEventListener("abort", () => task.cancel());
    await task.promise;
    outdated.throwIfAborted();
    show(box, canvas);
  } catch (error) {
    free(canvas);
    throw error;
  }
}

function show(box: HTMLElement, canvas: HTMLCanvasElement | undefined): void {
  box.querySelectorAll("canvas").forEach(free);
  box.replaceChildren(...(canvas ? [canvas] : []));
  box.toggleAttribute("data-drawn", canvas !== undefined);
}

/** Browsers take long to collect a canvas, and its pixels count against their limit until then. */
function free(canvas: HTMLCanvasElement): void {
  canvas.width = 0;
  canvas.height = 0;
}
