import { MAX_WAVEFORM_LEVEL } from "../../model/files/readMediaContent.ts";

const WAVEFORM_LENGTH = 48;
const UNMEASURED_LEVEL = 256;

/** A recording's waveform from the levels measured while it ran: decoding a long one would take hundreds of megabytes. */
export function extractWaveform(levels: readonly number[]): number[] {
  const stride = levels.length / WAVEFORM_LENGTH;
  return Array.from({ length: WAVEFORM_LENGTH }, (_, index) => {
    if (levels.length === 0) return UNMEASURED_LEVEL;
    const start = Math.floor(index * stride);
    const stretch = levels.slice(start, Math.max(start + 1, Math.floor((index + 1) * stride)));
    return Math.round(Math.max(...stretch) * MAX_WAVEFORM_LEVEL);
  });
}
