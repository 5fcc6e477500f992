/** Fonts, character maps and picture decoders, by their path in the package. Its sandbox for scripts stays behind. */
const ASSETS = import.meta.glob<string>(
  [
    "../../../node_modules/pdfjs-dist/standard_fonts/*.{pfb,ttf}",
    "../../../node_modules/pdfjs-dist/cmaps/*.bcmap",
    "../../../node_modules/pdfjs-dist/wasm/{jbig2,openjpeg}.wasm",
  ],
  { query: "?url&no-inline", import: "default", eager: true, exhaustive: true },
);

/** Gives the renderer what a PDF needs and doesn't bring along, from the app's own host. */
export class AssetFontDataFactory {
  async fetch({ filename }: { kind: string; filename: string }): Promise<Uint8Array> {
    const url = Object.entries(ASSETS).find(([path]) => path.endsWith(`/${filename}`))?.[1];
    if (!url) throw new Error(`No bundled font ${filename}`);
    const response = await fetch(url);
    if (!response.ok) throw new Error(`Font ${filename}: ${response.status}`);
    return new Uint8Array(await response.arrayBuffer());
  }
}
