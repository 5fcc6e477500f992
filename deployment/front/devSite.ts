import type { IncomingMessage, Server, ServerResponse } from "node:http";
import { createServer } from "vite";

/** Serves the app from its sources, with changes shown as they are saved. */
export async function devSite(root: string, server: Server) {
  const vite = await createServer({ root, server: { middlewareMode: true, hmr: { server } } });
  return {
    serve: (request: IncomingMessage, response: ServerResponse) => vite.middlewares(request, response),
    close: () => vite.close(),
  };
}
