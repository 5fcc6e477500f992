import { randomInt } from "node:crypto";
import { createServer } from "node:net";

/**
 * The first free port from the wished one on. Without a wish, one below those that the system gives to outgoing
 * connections: none of these can take it before its server listens.
 */
export async function freePort(wished = randomInt(20_000, 30_000)): Promise<number> {
  for (let port = wished; port < 65_536; port++) {
    if (await isFree(port)) return port;
  }
  throw new Error(`No free port from ${wished} on.`);
}

function isFree(port: number): Promise<boolean> {
  return new Promise((resolve) => {
    const probe = createServer();
    probe.once("error", () => resolve(false));
    probe.listen(port, "127.0.0.1", () => probe.close(() => resolve(true)));
  });
}
