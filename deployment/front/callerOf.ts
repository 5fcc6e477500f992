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

/** Whom limits count: the network that a request comes from. */
export function callerOf(request: IncomingMessage): string {
  return networkOf(addressOf(request));
}

/** One customer can have as many addresses of the newer kind as begin with the same three groups. */
export function networkOf(address: string): string {
  const older = /^::ffff:([\d.]+)$/i.exec(address)?.[1];
  if (older || isIP(address) !== 6) return older ?? address;
  const [beforeZeros = ""] = address.split("::");
  const groups = beforeZeros.split(":").map((group) => Number.parseInt(group || "0", 16).toString(16));
  return [...groups, "0", "0"].slice(0, 3).join(":");
}
