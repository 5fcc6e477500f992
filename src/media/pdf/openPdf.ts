// The legacy build: the app admits browsers that the other doesn't.
import { getDocument, type PDFDocumentProxy, PDFWorker } from "pdfjs-dist/legacy/build/pdf.mjs";
import { pause } from "../../app/waiting/pause.ts";
import { AssetFontDataFactory } from "./AssetFontDataFactory.ts";
import { takePdfWorker } from "./pdfWorker.ts";

/** The first page doesn't wait for the sizes of more pages than these. */
const FIRST_PAGES = 50;
/** A file can keep the worker so busy that it never answers. */
const CLOSE_LIMIT_MS = 2000;

/** In points. */
export interface PageSize {
  w: number;
  h: number;
}

export interface OpenPdf {
  document: PDFDocumentProxy;
  firstSizes: PageSize[];
}

/** Fails for a file that is damaged or locked, and gives nothing without the worker. The signal closes the document. */
export async function openPdf(bytes: Uint8Array, closed: AbortSignal): Promise<OpenPdf | undefined> {
  const { port, lost } = takePdfWorker();
  const task = getDocument({
    worker: PDFWorker.create({ port }),
    // The renderer takes the buffer away.
    data: bytes.slice(),
    disableAutoFetch: true,
    useSystemFonts: false,
    useWorkerFetch: false,
    BinaryDataFactory: AssetFontDataFactory,
  });
  closed.addEventListener("abort", () => {
    void Promise.race([task.destroy(), pause(CLOSE_LIMIT_MS)]).finally(() => port.terminate());
  });
  const document = await Promise.race([task.promise, lost.then(() => undefined)]);
  if (!document) return undefined;
  return { document, firstSizes: await readSizes(document, Math.min(FIRST_PAGES, document.numPages)) };
}

/** Of the first so many pages. */
export function readSizes(document: PDFDocumentProxy, count: number): Promise<PageSize[]> {
  const sizeOf = async (_: unknown, index: number) => {
    const { width, height } = (await document.getPage(index + 1)).getViewport({ scale: 1 });
    return { w: width, h: height };
  };
  return Promise.all(Array.from({ length: count }, sizeOf));
}
