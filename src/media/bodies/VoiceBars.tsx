import { waveformBars } from "./mediaSizes.ts";

interface VoiceBarsProps {
  waveform?: number[];
  /** The share that has been played, from 0 to 1. */
  played?: number;
}

export function VoiceBars({ waveform, played = 1 }: VoiceBarsProps) {
  return waveformBars(waveform).map((height, bar, { length }) => (
    <i key={bar} className={bar / length > played ? "ahead" : undefined} style={{ height }} />
  ));
}
