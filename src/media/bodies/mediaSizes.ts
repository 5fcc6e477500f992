import { MAX_WAVEFORM_LEVEL } from "../../model/files/readMediaContent.ts";

const BAR_COUNT = 16;

export interface Dimensions {
  w?: number;
  h?: number;
}

interface BoxSize {
  width: number;
  height: number;
}

/** The box of a picture in a chat: never huge, never too small to tap. */
export function pictureBoxSize({ w, h }: Dimensions = {}): BoxSize {
  if (!w || !h) return { width: 280, height: 160 };
  const fitting = Math.min(1, 280 / w, 400 / h);
  const scale = Math.max(fitting, 120 / Math.max(w, h));
  const side = (length: number) => Math.round(Math.max(48, length * scale));
  return { width: side(w), height: side(h) };
}

export function videoTileSize({ w, h }: Dimensions = {}): BoxSize {
  if (!w || !h) return { width: 220, height: 130 };
  const height = Math.round((220 * h) / w);
  if (height <= 280) return { width: 220, height: Math.max(90, height) };
  return { width: Math.max(120, Math.round((280 * w) / h)), height: 280 };
}

/** The heights of a voice note's bars in pixels. A file without levels gets a wave that means nothing. */
export function waveformBars(levels: readonly number[] = []): number[] {
  const step = Math.max(1, Math.floor(levels.length / BAR_COUNT));
  return Array.from({ length: BAR_COUNT }, (_, bar) => {
    if (levels.length === 0) return Math.min(22, Math.max(4, 10 + 10 * Math.sin(0.8 * bar) + 8 * Math.cos(0.6 * bar)));
    const start = Math.floor((bar * levels.length) / BAR_COUNT);
    return Math.round(4 + (Math.max(...levels.slice(start, start + step)) / MAX_WAVEFORM_LEVEL) * 18);
  });
}
