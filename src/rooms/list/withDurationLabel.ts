import { formatSeconds } from "../../app/values/formatSeconds.ts";

/** "Voice message · 1:05", or the label alone where the length isn't known. */
export function withDurationLabel(label: string, durationMs?: number): string {
  if (!durationMs || durationMs < 0) return label;
  return `${label} · ${formatSeconds(Math.round(durationMs / 1000))}`;
}
