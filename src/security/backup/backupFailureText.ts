import { ConnectionError, HTTPError } from "matrix-js-sdk";
import { serverErrorText } from "../../app/errors/serverErrorText.ts";

/** The app words its own failures for the user; a failed request's message is for developers. */
export function backupFailureText(reason: unknown, general: string): string {
  const isFromRequest = [HTTPError, ConnectionError, DOMException].some((kind) => reason instanceof kind);
  if (isFromRequest) return serverErrorText(reason, general);
  return (reason instanceof Error && reason.message) || general;
}
