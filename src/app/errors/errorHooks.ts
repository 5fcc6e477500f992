import { isRecord } from "../values/isRecord.ts";
import { reportClientError } from "./clientErrorReports.ts";

/** The phone app's own files come under this scheme on iOS. On Android they share the page's origin. */
const NATIVE_FILES = "capacitor://";

/** Scripts of browser extensions fail in the page too; those are not ours to mend. */
function isForeignScript(file: string): boolean {
  return file !== "" && !file.startsWith(`${location.origin}/`) && !file.startsWith(NATIVE_FILES);
}

function reportUncaught(event: ErrorEvent): void {
  if (!navigator.onLine || isForeignScript(event.filename) || event.message.includes("ResizeObserver loop")) return;
  reportClientError("uncaught", event.error ?? event.message);
}

function reportRejection(event: PromiseRejectionEvent): void {
  const reason: unknown = event.reason;
  const name = isRecord(reason) ? reason.name : undefined;
  if (navigator.onLine && name !== "AbortError") reportClientError("unhandled-rejection", reason);
}

/** Reports what nothing else in the page catches. */
export function installErrorHooks(): void {
  window.addEventListener("error", reportUncaught);
  window.addEventListener("unhandledrejection", reportRejection);
}
