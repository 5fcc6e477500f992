import { type IncomingHttpHeaders, type IncomingMessage, type ServerResponse, request as send } from "node:http";
import { sendJson } from "./sendJson.ts";

/** Hands a request on to the homeserver and streams the answer back, for as long as the client stays. */
export function proxyRequest(
  request: IncomingMessage,
  response: ServerResponse,
  homeserverUrl: string,
  /** What was already read of the request. */
  body?: Uint8Array,
): void {
  const forwarded = send(new URL(request.url ?? "/", homeserverUrl), {
    method: request.method,
    headers: {
      ...withoutHopHeaders(request.headers),
      // Unknown once the client has gone.
      "x-forwarded-for": request.socket.remoteAddress ?? "",
      "x-forwarded-proto": "http",
    },
    // One connection each: a kept one could close in the very moment of its next use.
    agent: false,
  });
  forwarded.on("response", (answer) => {
    response.writeHead(answer.statusCode ?? 502, withoutHopHeaders(answer.headers));
    answer.pipe(response);
    answer.on("error", () => response.destroy());
  });
  forwarded.on("error", () => {
    if (response.headersSent) response.destroy();
    else sendJson(response, 502, { errcode: "M_UNKNOWN", error: "The homeserver can't be reached." });
  });
  response.on("close", () => forwarded.destroy());
  if (body) forwarded.end(body);
  else request.pipe(forwarded);
}

/** These headers speak of one connection, not of the message. */
function withoutHopHeaders(headers: IncomingHttpHeaders): IncomingHttpHeaders {
  const { connection: _, "keep-alive": __, "transfer-encoding": ___, upgrade: ____, ...rest } = headers;
  return rest;
}
