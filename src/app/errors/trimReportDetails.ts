import { redactForReport } from "./redactForReport.ts";

export type ReportDetails = string | Record<string, unknown>;

const REPORT_DETAILS_MAX_CHARS = 1000;

/** The longest text among the fields; the first of them when several are as long. */
function longestText(fields: Record<string, unknown>): [name: string, text: string] | undefined {
  let longest: [string, string] | undefined;
  for (const [name, value] of Object.entries(fields)) {
    if (typeof value === "string" && value.length > (longest?.[1].length ?? 0)) longest = [name, value];
  }
  return longest;
}

/** The details as a short text. Long texts among them lose their beginning: what went wrong usually stands at the end. */
export function trimReportDetails(details: ReportDetails): string {
  if (typeof details === "string") return redactForReport(details).slice(0, REPORT_DETAILS_MAX_CHARS);
  // Redacted before anything is cut: half a secret would no longer be recognised.
  const fields = Object.fromEntries(
    Object.entries(details).map(([name, value]) => [name, typeof value === "string" ? redactForReport(value) : value]),
  );
  for (;;) {
    const text = redactForReport(JSON.stringify(fields));
    const excess = text.length - REPORT_DETAILS_MAX_CHARS;
    const longest = longestText(fields);
    if (excess <= 0 || !longest || longest[1].length <= 1) return text.slice(0, REPORT_DETAILS_MAX_CHARS);
    const [name, value] = longest;
    const kept = Math.max(0, value.length - excess - 1);
    fields[name] = `…${value.slice(value.length - kept)}`;
  }
}
