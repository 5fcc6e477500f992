import type { IncomingMessage, ServerResponse } from "node:http";
import { Readable } from "node:stream";
import { createProxyServer } from "httpxy";
import { callerOf } from "./callerOf.ts";
import { sendJson } from "./sendJson.ts";

// One connection each: a kept one could close in the very moment of its next use.
const proxy = createProxyServer({ agent: false });

// Node refuses to pass on what it would not send itself, and does so where nobody can catch it.
proxy.on("proxyRes", (answer) => {
  delete answer.headers.trailer;
  delete answer.headers.connection;
  if ((answer.statusCode ?? 0) < 200) answer.statusCode = 502;
  answer.statusMessage = "";
});

/** Hands a request on to the homeserver and streams the answer back, for as long as the client stays. */
export async function proxyRequest(
  request: IncomingMessage,
  response: ServerResponse,
  homeserverUrl: string,
  /** What was already read of the request. */
  body?: Uint8Array,
): Promise<void> {
  for (const name of ["trailer", "upgrade", "expect"]) delete request.headers[name];
  try {
    await proxy.web(request, response, {
      target: homeserverUrl,
      headers: { "x-forwarded-for": callerOf(request), "x-forwarded-proto": "http" },
      buffer: body && Readable.from([body]),
    });
  } catch {
    if (response.headersSent) response.destroy();
    else sendJson(response, 502, { errcode: "M_UNKNOWN", error: "The homeserver can't be reached." });
  }
}
