import { readFile } from "node:fs/promises";
import type { Plugin } from "vite";

const LICENCES = [
  "LICENSE",
  "cmaps/LICENSE",
  "standard_fonts/LICENSE_FOXIT",
  "standard_fonts/LICENSE_LIBERATION",
  "wasm/LICENSE_JBIG2",
  "wasm/LICENSE_PDFJS_JBIG2",
  "wasm/LICENSE_OPENJPEG",
  "wasm/LICENSE_PDFJS_OPENJPEG",
];

/** The PDF renderer, its fonts, character maps and picture decoders may be passed on only with their licences. */
export function pdfLicences(): Plugin {
  return {
    name: "wyndlark-pdf-licences",
    apply: "build",
    async generateBundle() {
      for (const path of LICENCES) {
        const source = await readFile(new URL(import.meta.resolve(`pdfjs-dist/${path}`)));
        this.emitFile({ type: "asset", fileName: `licences/pdfjs-dist/${path}.txt`, source });
      }
    },
  };
}
