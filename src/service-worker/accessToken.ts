import { isRecord } from "../app/values/isRecord.ts";
import type { TokenRequest } from "./protocol.ts";

/** A page answers at once. What doesn't answer, such as another worker, has no token. */
const ANSWER_TIMEOUT_MS = 3000;

type TakeToken = (token: string | undefined) => void;

const waiting = new Map<string, TakeToken>();

/** Asks a page for the access token: the worker can't read the page's storage. */
export function askForAccessToken(client: Client): Promise<string | undefined> {
  const responseKey = Math.random().toString(36).slice(2);
  return new Promise((resolve) => {
    const settle: TakeToken = (token) => {
      clearTimeout(timer);
      waiting.delete(responseKey);
      resolve(token);
    };
    const timer = setTimeout(settle, ANSWER_TIMEOUT_MS, undefined);
    waiting.set(responseKey, settle);
    const request: TokenRequest = { type: "token", responseKey };
    client.postMessage(request);
  });
}

/** Every message to the worker comes by here; those that answer no question are left alone. */
export function takeTokenAnswer(message: unknown): void {
  if (!isRecord(message) || typeof message.responseKey !== "string") return;
  waiting.get(message.responseKey)?.(typeof message.token === "string" ? message.token : undefined);
}

/** How to fetch something as the user that the token belongs to. */
export function fetchConfig(token: string | undefined): RequestInit | undefined {
  return token ? { headers: { Authorization: `Bearer ${token}` }, cache: "default" } : undefined;
}
