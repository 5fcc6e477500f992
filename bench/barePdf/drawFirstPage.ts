/// <reference types="vite/client" />
import { getDocument, GlobalWorkerOptions } from "pdfjs-dist/legacy/build/pdf.mjs";
import { AssetFontDataFactory } from "../../src/media/pdf/AssetFontDataFactory.ts";

// Has to be set before a document is opened. The URL is written out in this form so that Vite can
// find the worker and serve it.
GlobalWorkerOptions.workerSrc = new URL("pdfjs-dist/legacy/build/pdf.worker.min.mjs", import.meta.url).href;

export async function drawFirstPage(data: ArrayBuffer, width: number): Promise<void> {
  const options = { data, useSystemFonts: false, BinaryDataFactory: AssetFontDataFactory };
  const page = await (await getDocument(options).promise).getPage(1);
  // A page 600 wide drawn at 300 gets scale 0.5, and the height follows.
  const viewport = page.getViewport({ scale: width / page.getViewport({ scale: 1 }).width });
  const canvas = Object.assign(document.createElement("canvas"), { width, height: viewport.height });
  await page.render({ canvas, viewport }).promise;
  // Marked only after rendering has finished.
  document.body.appendChild(canvas).toggleAttribute("data-drawn");
}
