import { readRefusal } from "../../app/errors/readRefusal.ts";
import { translate } from "../../text/translate.ts";

/** What the server asks for when it names no time itself. */
const DEFAULT_RETRY_AFTER_MS = 30_000;

export type LoginErrorInfo =
  | { kind: "rate-limited"; message: string; retryAfterMs: number }
  | { kind: "credentials" | "offline" | "other"; message: string };

/** What went wrong with a sign-in, in the user's words. */
export function classifyLoginError(error: unknown): LoginErrorInfo {
  const { errcode: code, status } = readRefusal(error);
  // The message of an answered request holds its address, so its words tell nothing.
  const words = status === undefined ? String(error instanceof Error ? error.message : error).toLowerCase() : "";
  const says = (...texts: string[]) => texts.some((text) => words.includes(text));

  if (code === "M_LIMIT_EXCEEDED" || status === 429 || says("m_limit_exceeded", "too many requests", "429")) {
    return {
      kind: "rate-limited",
      message: translate("shared.loginErrors.rateLimited"),
      retryAfterMs: askedWait(error),
    };
  }
  if (code === "M_FORBIDDEN" || status === 403 || says("invalid username or password", "forbidden", "403")) {
    return { kind: "credentials", message: translate("shared.loginErrors.credentials") };
  }
  if (isOffline(error) || says("network", "fetch", "timeout", "connection")) {
    return { kind: "offline", message: translate("shared.loginErrors.offline") };
  }
  return { kind: "other", message: translate("shared.loginErrors.other") };
}

/** Browsers word a failed request differently ("Load failed", "NetworkError …"), but all throw a TypeError. */
export const isOffline = (error: unknown): boolean => error instanceof TypeError;

function askedWait(error: unknown): number {
  const asked: unknown = readRefusal(error).data?.retry_after_ms;
  return typeof asked === "number" && asked > 0 ? asked : DEFAULT_RETRY_AFTER_MS;
}
