/*
 * Draws the product's mark and writes it as the icons of browsers, home screens and notifications, under public/. Run it
 * again (`node build/drawIcons.ts`) after a change of the drawing.
 */
import { mkdir, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";
import { chromium } from "@playwright/test";
import { findChromium } from "../e2e/harness/findChromium.ts";

const PUBLIC = fileURLToPath(new URL("../public", import.meta.url));

type Shape = "rounded" | "square" | "maskable";

const icon = (name: string, shape: Shape, size: number) => ({ file: `brand/png/icon/${name}.png`, shape, size });

const ICONS = [
  ...[64, 128, 192, 256, 512].map((size) => icon(`mark-${size}`, "rounded", size)),
  ...[192, 512].map((size) => icon(`mark-maskable-${size}`, "maskable", size)),
  // An iPhone rounds the corners itself.
  ...[57, 60, 72, 76, 114, 120, 144, 152, 167, 180].map((size) => icon(`apple-touch-${size}`, "square", size)),
  icon("favicon-48", "rounded", 48),
  { file: "icons/icon-192x192.png", shape: "rounded", size: 192 } as const,
];

const dot = (x: number, y: number, radius: number) => `<circle cx="${x}" cy="${y}" r="${radius}"/>`;

/** The logo in white on the product's violet. Below 100 pixels its lines get fuller and the smallest dots larger. */
function drawMark(shape: Shape, size = 512): string {
  const small = size < 100;
  // A launcher may cut a maskable icon down to a circle of four fifths of its width.
  const scale = { rounded: 0.72, square: 0.68, maskable: 0.56 }[shape];
  const outer = small ? 10 : 8.5;
  const lower = small ? 8.5 : 5.5;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100">
  <linearGradient id="ground" x1="0" y1="0" x2="0.4" y2="1">
    <stop offset="0" stop-color="#8b4ff5"/>
    <stop offset="1" stop-color="#5b21b6"/>
  </linearGradient>
  <rect width="100" height="100" rx="${shape === "rounded" ? 23 : 0}" fill="url(#ground)"/>
  <g transform="translate(${50 - 50 * scale} ${50 - 44 * scale}) scale(${scale})">
    <path d="M50 7 90 33 75 82H25L10 33Z M50 50V7M50 50 90 33M50 50 75 82M50 50 25 82M50 50 10 33" fill="none" stroke="#d9c8fe" stroke-width="${small ? 4.5 : 2.6}"/>
    <g fill="#ffffff">${dot(50, 50, small ? 15 : 13)}${dot(50, 7, outer)}${dot(90, 33, outer)}${dot(10, 33, outer)}${dot(75, 82, lower)}${dot(25, 82, lower)}</g>
  </g>
</svg>
`;
}

async function write(file: string, content: string | Uint8Array): Promise<void> {
  const path = join(PUBLIC, file);
  await mkdir(dirname(path), { recursive: true });
  await writeFile(path, content);
}

const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage();
for (const { file, shape, size } of ICONS) {
  await page.setViewportSize({ width: size, height: size });
  await page.setContent(`<style>body { margin: 0 } svg { display: block }</style>${drawMark(shape, size)}`);
  await write(file, await page.screenshot({ omitBackground: true }));
}
await browser.close();
await write("brand/mark.svg", drawMark("rounded"));
console.info(`${ICONS.length} icons`);
