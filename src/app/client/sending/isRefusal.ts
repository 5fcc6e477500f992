import { isRecord } from "../../values/isRecord.ts";

/** A session being renewed, a time-out, a room that isn't ready, too many requests. */
const PASSING_STATUSES = new Set([401, 408, 425, 429]);

/** Whether sending the same again would only fail the same way. */
export function isRefusal(error: unknown): boolean {
  if (error instanceof FileGoneError) return true;
  const { httpStatus: status, errcode } = isRecord(error) ? error : {};
  // While a homeserver restarts, what stands before it may know nothing of its addresses.
  if (status === 404 && !errcode) return false;
  return typeof status === "number" && status >= 400 && status < 500 && !PASSING_STATUSES.has(status);
}

/** The picked file was moved or deleted, and there is no copy of it. */
export class FileGoneError extends Error {
  override name = "FileGoneError";
}
