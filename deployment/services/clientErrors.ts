import { appendFile, rename, stat } from "node:fs/promises";
import type { IncomingMessage, ServerResponse } from "node:http";
import { isRecord } from "../../src/app/values/isRecord.ts";
import { CROSS_ORIGIN_HEADERS } from "../front/crossOrigin.ts";
import { readBody } from "../front/readBody.ts";

/** A client's report of its own failure. Only texts: whoever can reach the address can send one. */
export type ClientError = Partial<Record<(typeof FIELDS)[number], string>>;

const FIELDS = [
  "kind",
  "message",
  "stack",
  "where",
  "version",
  "platform",
  "device",
  "session",
  "user",
  "details",
] as const;

const REPORT_LIMIT = 32 * 1024;
const LOG_LIMIT = 5 * 1024 * 1024;

/** Takes in client error reports: one line of JSON each, in a log that starts over when it is full. */
export class ClientErrors {
  /** Oldest first; none without a record. */
  readonly reports: ClientError[] = [];
  private readonly keepsRecord: boolean;
  private readonly logFile: string | undefined;

  constructor(keepsRecord: boolean, logFile?: string) {
    this.keepsRecord = keepsRecord;
    this.logFile = logFile;
  }

  async collect(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const body = await readBody(request, REPORT_LIMIT);
    const report = body && readReport(body.toString());
    if (report) await this.keep(report);
    response.writeHead(report ? 204 : body ? 400 : 413, CROSS_ORIGIN_HEADERS).end();
  }

  private async keep(report: ClientError): Promise<void> {
    if (this.keepsRecord) this.reports.push(report);
    if (!this.logFile) return;
    const size = await stat(this.logFile).then(
      (file) => file.size,
      () => 0,
    );
    if (size > LOG_LIMIT) await rename(this.logFile, `${this.logFile}.old`).catch(() => {});
    await appendFile(this.logFile, `${JSON.stringify({ time: new Date().toISOString(), ...report })}\n`);
  }
}

function readReport(text: string): ClientError | undefined {
  let sent: unknown;
  try {
    sent = JSON.parse(text);
  } catch {
    return undefined;
  }
  if (!isRecord(sent) || typeof sent.kind !== "string" || typeof sent.message !== "string") return undefined;
  const report: ClientError = {};
  for (const field of FIELDS) {
    const value = sent[field];
    if (typeof value === "string") report[field] = value;
  }
  return report;
}
