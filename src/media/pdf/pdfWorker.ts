// oxlint-disable-next-line import/default
import PDF_WORKER_URL from "pdfjs-dist/legacy/build/pdf.worker.min.mjs?url";

interface PdfWorker {
  port: Worker;
  /** Settles when its script can't be had. */
  lost: Promise<unknown>;
}

let waiting: PdfWorker | undefined;

/** Starts the renderer's worker while the renderer and the file are still on their way. Gives how to call that off. */
export function preparePdfWorker(): () => void {
  waiting ??= start();
  return () => {
    waiting?.port.terminate();
    waiting = undefined;
  };
}

/** Whoever takes a worker ends it. */
export function takePdfWorker(): PdfWorker {
  const worker = waiting ?? start();
  waiting = undefined;
  return worker;
}

// Left to itself, the renderer would give up on workers for good after one that failed to load.
function start(): PdfWorker {
  const port = new Worker(`${PDF_WORKER_URL}?v=2`, { type: "module" });
  return { port, lost: new Promise((resolve) => port.addEventListener("error", resolve)) };
}
