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

/** On both addresses that "localhost" stands for: browsers prefer the second, and would show whatever answers there. */
async function isFree(port: number): Promise<boolean> {
  return (await tryPort(port, "127.0.0.1")) === undefined && (await tryPort(port, "::1")) !== "EADDRINUSE";
}

/** Gives the failure's code. Not every machine has the newer kind of address. */
function tryPort(port: number, host: string): Promise<string | undefined> {
  return new Promise((resolve) => {
    const probe = createServer();
    probe.once("error", (error: NodeJS.ErrnoException) => resolve(error.code ?? "unknown"));
    probe.listen(port, host, () => probe.close(() => resolve(undefined)));
  });
}
