import type { IncomingMessage, ServerResponse } from "node:http";
import { Readable } from "node:stream";
import { createProxyServer } from "httpxy";
import { type HomeserverAddress, lineTo } from "../homeserver/homeserverLine.ts";
import { addressOf } from "./callerOf.ts";
import { sendJson } from "./sendJson.ts";

const THIS_MACHINE = /^(localhost|127\.0\.0\.1|\[::1\])(:|$)/;

const proxy = createProxyServer();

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
  homeserver: HomeserverAddress,
  /** The address that browsers know. */
  publicOrigin: string,
  /** What was already read of the request. */
  body?: Uint8Array,
): Promise<void> {
  for (const name of ["trailer", "upgrade", "expect"]) delete request.headers[name];
  const { agent, ...target } = lineTo(homeserver);
  // Told another address than its own, the homeserver would send who signs in with a provider back to it for ever. A proxy
  // before us can have taken HTTPS away, and put our name for the one that browsers use.
  const known = new URL(publicOrigin);
  const isRenamed = known.hostname !== "localhost" && THIS_MACHINE.test(request.headers.host ?? "");
  try {
    await proxy.web(request, response, {
      target,
      agent,
      headers: {
        "x-forwarded-for": addressOf(request),
        "x-forwarded-proto": known.protocol.slice(0, -1),
        ...(isRenamed && { host: known.host }),
      },
      buffer: body && Readable.from([body]),
    });
  } catch {
    if (response.headersSent) response.destroy();
    else sendJson(response, 502, { errcode: "M_UNKNOWN", error: "The homeserver can't be reached." });
  }
}
