import { isRecord } from "../app/values/isRecord.ts";

/** How long the sign-in screens wait to learn what the server offers. */
export const AUTH_PROBE_TIMEOUT_MS = 8000;

interface JsonReply {
  status: number;
  ok: boolean;
  /** Empty when the server sent no JSON object. */
  body: Record<string, unknown>;
}

/** One request, bounded in time up to the end of its reply. Whatever the server answers is a result, not a failure. */
export async function fetchJsonWithTimeout(
  url: string,
  options: RequestInit,
  timeoutMs: number,
  signal?: AbortSignal,
): Promise<JsonReply> {
  const request = new AbortController();
  const abort = () => request.abort();
  const timer = setTimeout(abort, timeoutMs);
  signal?.addEventListener("abort", abort);
  if (signal?.aborted) abort();
  try {
    const response = await fetch(url, { ...options, signal: request.signal });
    return { status: response.status, ok: response.ok, body: parseJsonRecord(await response.text()) };
  } finally {
    clearTimeout(timer);
    signal?.removeEventListener("abort", abort);
  }
}

export function parseJsonRecord(text: string): Record<string, unknown> {
  try {
    const value: unknown = JSON.parse(text);
    return isRecord(value) ? value : {};
  } catch {
    return {};
  }
}
