import { Capacitor } from "@capacitor/core";
import { APP_CONFIG } from "../config.ts";
import { isNativeApp } from "../platform.ts";
import { hashText } from "../values/hashText.ts";
import { VERSION_TEXT } from "../version.ts";
import { redactForReport } from "./redactForReport.ts";
import { type ReportDetails, trimReportDetails } from "./trimReportDetails.ts";

type ReportKind =
  | "uncaught"
  | "unhandled-rejection"
  | "screen-crash"
  | "startup-failed"
  | "crypto-init-failed"
  | "key-restore-stalled"
  | "send-failed"
  | "send-stuck"
  | "file-send-failed"
  | "image-decode"
  | "message-waiting"
  | "jump-target-left"
  | "chat-left-bottom"
  | "alert-open-slow"
  | "alert-keys"
  | "alert-unreadable";

/** What the collector gets. Fields without a value are left out. */
interface ClientErrorReport {
  kind: ReportKind;
  message: string;
  stack?: string;
  where: string;
  version: string;
  platform: string;
  device: string;
  session: string;
  user?: string;
  details?: string;
}

const MAX_REPORTS_PER_PAGE = 30;
const REPORT_REPEAT_MS = 10 * 60 * 1000;
const MESSAGE_MAX_CHARS = 500;
const STACK_MAX_CHARS = 3000;
const DEVICE_MAX_CHARS = 160;
const REPEAT_PREFIX_CHARS = 120;

const REPORT_SESSION_ID = Math.random().toString(36).slice(2, 10).padEnd(8, "0");
const reportThrottle = { sent: 0, lastSent: new Map<string, number>() };
let userHash = "";

/** Failures that only developers can act on: sent once, without waiting, and never failing themselves. */
export function reportClientError(kind: ReportKind, error: unknown, details?: ReportDetails): void {
  try {
    if (!isReportingEnabled() || reportThrottle.sent >= MAX_REPORTS_PER_PAGE) return;
    const message = redactForReport(describe(error)).slice(0, MESSAGE_MAX_CHARS);
    if (!takeTurn(`${kind}|${message.slice(0, REPEAT_PREFIX_CHARS)}`)) return;
    const stack = error instanceof Error && error.stack ? redactForReport(error.stack) : undefined;
    const report: ClientErrorReport = {
      kind,
      message,
      stack: stack?.slice(0, STACK_MAX_CHARS),
      where: maskedReportPath(),
      version: VERSION_TEXT,
      platform: Capacitor.getPlatform(),
      device: navigator.userAgent.slice(0, DEVICE_MAX_CHARS),
      session: REPORT_SESSION_ID,
      user: userHash || undefined,
      details: details === undefined ? undefined : trimReportDetails(details),
    };
    void fetch(APP_CONFIG.errorReportUrl, {
      method: "POST",
      headers: { "Content-Type": "text/plain;charset=UTF-8" },
      body: JSON.stringify(report),
      keepalive: true,
      credentials: "omit",
    }).catch(() => {});
  } catch {
    // Nobody is left to tell.
  }
}

/** From now on reports name this user, by a hash only. Nothing: nobody is signed in. */
export function setReportUser(userId?: string | null): void {
  userHash = userId ? hashText(userId) : "";
}

/** A developer's own machine reports nothing. */
function isReportingEnabled(): boolean {
  return isNativeApp() || !["localhost", "127.0.0.1", "[::1]"].includes(location.hostname);
}

/** Where in the app the user is, without saying which chat or person. */
export function maskedReportPath(): string {
  return redactForReport(location.pathname.replace(/\/(chats|contacts|add|agents(?:\/teams)?)\/[^/]+/g, "/$1/…"));
}

/** Whether a report of this kind and text may go out now; if so it counts as sent. */
function takeTurn(key: string): boolean {
  const now = Date.now();
  const last = reportThrottle.lastSent.get(key);
  if (last !== undefined && now - last < REPORT_REPEAT_MS) return false;
  reportThrottle.lastSent.set(key, now);
  reportThrottle.sent += 1;
  return true;
}

function describe(error: unknown): string {
  if (error instanceof Error) return `${error.name}: ${error.message}`;
  if (typeof error === "string") return error;
  // Some values have no JSON text, whatever the types say.
  const text: string | undefined = JSON.stringify(error);
  return text ?? String(error);
}
