import type { IncomingMessage } from "node:http";
import { isIP } from "node:net";

/**
 * The address that a request comes from. The front listens on this machine only, so others reach it through a proxy,
 * which names them last; what stands before that is the caller's own word.
 */
export function addressOf(request: IncomingMessage): string {
  const named = String(request.headers["x-forwarded-for"]).split(",").at(-1)?.trim() ?? "";
  // The socket's address is unknown once the client has gone.
  return isIP(named) ? named : (request.socket.remoteAddress ?? "");
}

/** Whom limits count: the line that a request comes over. One line has as many addresses of the newer kind as it likes. */
export function callerOf(request: IncomingMessage): string {
  return lineOf(addressOf(request));
}

export function lineOf(address: string): string {
  if (address === "::1") return "127.0.0.1";
  if (isIP(address) !== 6) return address;
  const older = /^::ffff:([\d.]+)$/i.exec(address)?.[1];
  if (older) return older;
  const [before = "", behind] = address.split("::").map((part) => part.split(":"));
  const leftOut = Array.from({ length: 8 - before.length - (behind?.length ?? 0) }, () => "0");
  const groups = [...before, ...leftOut, ...(behind ?? [])].map((group) => Number.parseInt(group || "0", 16));
  return groups
    .slice(0, 4)
    .map((group) => group.toString(16))
    .join(":");
}

/** Whose line it is, as far as an address tells: one customer can have many lines of the newer kind. */
export function networkOf(line: string): string {
  return line.split(":").slice(0, 3).join(":");
}
