/*
 * Draws a text as a QR code and writes it as an uncompressed YUV4MPEG2 film of two equal frames,
 * dark on light and without colour.
 */
import { writeFile } from "node:fs/promises";
import { encode } from "uqr";

const WIDTH = 640;
const HEIGHT = 480;

/** A film for the browser's stand-in camera: a code with this text, held still. */
export async function writeCodeVideo(file: string, text: string): Promise<void> {
  const { data, size } = encode(text, { border: 4 });
  // Whole pixels per module, quiet border included: a size of 41 gives 480 / 41 = 11, so a square
  // of 451 pixels.
  const scale = Math.floor(HEIGHT / size);
  const luma = Buffer.alloc(WIDTH * HEIGHT, 235);
  for (let y = 0; y < size * scale; y += 1) {
    for (let x = 0; x < size * scale; x += 1) {
      if (data[Math.floor(y / scale)]?.[Math.floor(x / scale)]) luma[y * WIDTH + x + 80] = 16;
    }
  }
  const noColour = Buffer.alloc((WIDTH * HEIGHT) / 2, 128);
  const picture = [Buffer.from("FRAME\n"), luma, noColour];
  await writeFile(
    file,
    Buffer.concat([Buffer.from(`YUV4MPEG2 W${WIDTH} H${HEIGHT} F5:1 Ip A1:1 C420\n`), ...picture, ...picture]),
  );
}
