import type { IncomingMessage } from "node:http";
import { isIP } from "node:net";

/**
 * The address that a request comes from. The front listens on this machine only, so others reach it through a proxy,
 * which names them last; what stands before that is the caller's own word.
 */
export function callerOf(request: IncomingMessage): string {
  const named = String(request.headers["x-forwarded-for"]).split(",").at(-1)?.trim() ?? "";
  // The socket's address is unknown once the client has gone.
  return isIP(named) ? named : (request.socket.remoteAddress ?? "");
}
