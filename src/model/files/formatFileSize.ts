/**
 * Writes a byte count in the largest unit that it fills.
 */
const UNITS = ["B", "KB", "MB", "GB"];

/** "1.5 KB" */
export function formatFileSize(bytes: number): string {
  // For 0 bytes no unit matches and the search gives -1, which has to become 0, the index of "B".
  const power = Math.max(
    0,
    UNITS.findLastIndex((_, index) => bytes >= 1024 ** index),
  );
  return `${Number((bytes / 1024 ** power).toFixed(2))} ${UNITS[power]}`;
}
