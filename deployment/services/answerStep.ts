import type { IncomingMessage, ServerResponse } from "node:http";
import { isRecord } from "../../src/app/values/isRecord.ts";
import { callerOf } from "../front/callerOf.ts";
import { readBody } from "../front/readBody.ts";
import { sendJson } from "../front/sendJson.ts";
import { MatrixError } from "../homeserver/matrixError.ts";
import { refusalFor } from "./refusal.ts";

/** One request of a service: JSON in, JSON out. What it throws becomes the refusal. */
export type ServiceStep = (
  body: Record<string, unknown>,
  authorization: string | undefined,
  caller: string,
) => Promise<object>;

export const BODY_LIMIT = 64 * 1024;

export async function answerStep(
  request: IncomingMessage,
  response: ServerResponse,
  step: ServiceStep | undefined,
  /** A step that only reads takes its fields from the query. */
  method: "GET" | "POST" = "POST",
): Promise<void> {
  const body = await readBody(request, BODY_LIMIT);
  const content = method === "GET" ? readQuery(request) : readJson(body);
  await answerWith(response, () => {
    if (!step) throw new MatrixError(404, "M_UNRECOGNIZED", "This server has no such service.");
    if (request.method !== method) {
      throw new MatrixError(405, "M_UNRECOGNIZED", `This service takes ${method} only.`);
    }
    if (!content) throw new MatrixError(400, "M_NOT_JSON", "The request holds no JSON object.");
    return step(content, request.headers.authorization, callerOf(request));
  });
}

/** Sends what the work gives, or its refusal. */
export async function answerWith(response: ServerResponse, work: () => Promise<object>): Promise<void> {
  try {
    sendJson(response, 200, await work());
  } catch (error) {
    if (!(error instanceof MatrixError)) throw error;
    sendJson(response, error.status, refusalFor(response.req, error));
  }
}

/** The beginning of a field that should be a text. */
export function text(value: unknown): string {
  // A copy: a mere slice would keep the whole text in memory.
  return typeof value === "string" ? Buffer.from(value.slice(0, 250)).toString() : "";
}

function readQuery({ url = "" }: IncomingMessage): Record<string, unknown> {
  return Object.fromEntries(new URL(url, "http://front").searchParams);
}

export function readJson(body: Buffer | undefined): Record<string, unknown> | undefined {
  try {
    const content: unknown = JSON.parse(String(body));
    return isRecord(content) ? content : undefined;
  } catch {
    return undefined;
  }
}
