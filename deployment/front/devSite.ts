import { mkdtemp, rm } from "node:fs/promises";
import { type IncomingMessage, Server, type ServerResponse } from "node:http";
import { join } from "node:path";
import { createServer } from "vite";
import { ownPath } from "./ownPath.ts";
import { sendNotFound } from "./sendNotFound.ts";
import { DOWNLOADS } from "./siteFile.ts";

/** Nothing else of the checkout is served: beside these lies `.data/`, with the token that logs in as anybody. */
const SOURCES = ["index.html", "primitives.html", "package.json", "src", "public", "node_modules"];

/**
 * Serves the app from its sources, with changes shown as they are saved. A `still` one keeps each source as it first
 * read it, and shares its packed libraries with no other server, which might replace them under a running page.
 */
export async function devSite(root: string, server: Server, still: boolean) {
  const cacheDir = still ? await mkdtemp(join(root, "node_modules", ".vite-")) : undefined;
  // Vite gets the requests for its socket second-hand: it throws at an odd address, where nobody can catch it.
  const sockets = new Server();
  server.on("upgrade", (request, socket, head) => {
    const isVites =
      ownPath(request.url)?.pathname === "/" &&
      /^vite-(hmr|ping)$/.test(request.headers["sec-websocket-protocol"] ?? "");
    if (isVites) sockets.emit("upgrade", request, socket, head);
    else socket.destroy();
  });
  const vite = await createServer({
    root,
    cacheDir,
    server: {
      middlewareMode: true,
      hmr: { server: sockets },
      fs: { allow: SOURCES.map((name) => join(root, name)) },
      ...(still && { watch: null }),
    },
  });
  return {
    serve(request: IncomingMessage, response: ServerResponse) {
      if (request.url?.startsWith(DOWNLOADS)) sendNotFound(response, request.url);
      else vite.middlewares(request, response);
    },
    async close() {
      await vite.close();
      if (cacheDir) await rm(cacheDir, { recursive: true, force: true });
    },
  };
}
