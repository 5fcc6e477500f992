/** "Voice message · 1:05", or the label alone where the length isn't known. */
export function withDurationLabel(label: string, durationMs?: number): string {
  if (!durationMs || durationMs < 0) return label;
  const seconds = Math.round(durationMs / 1000);
  return `${label} · ${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, "0")}`;
}
