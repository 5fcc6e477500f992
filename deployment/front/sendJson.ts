/*
 * Sends an object as a JSON answer with the shared cross-origin headers, and ends the response.
 */
import type { ServerResponse } from "node:http";
import { CROSS_ORIGIN_HEADERS } from "./crossOrigin.ts";

export function sendJson(response: ServerResponse, status: number, content: object): void {
  response.writeHead(status, { "Content-Type": "application/json", ...CROSS_ORIGIN_HEADERS });
  response.end(JSON.stringify(content));
}
