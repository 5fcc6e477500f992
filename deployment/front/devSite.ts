import { mkdtemp, rm } from "node:fs/promises";
import type { IncomingMessage, Server, ServerResponse } from "node:http";
import { join } from "node:path";
import { createServer } from "vite";

/**
 * Serves the app from its sources, with changes shown as they are saved. A `still` one keeps each source as it first
 * read it, and shares its packed libraries with no other server, which might replace them under a running page.
 */
export async function devSite(root: string, server: Server, still: boolean) {
  const cacheDir = still ? await mkdtemp(join(root, "node_modules", ".vite-")) : undefined;
  const vite = await createServer({
    root,
    cacheDir,
    server: { middlewareMode: true, hmr: { server }, ...(still && { watch: null }) },
  });
  return {
    serve: (request: IncomingMessage, response: ServerResponse) => vite.middlewares(request, response),
    async close() {
      await vite.close();
      if (cacheDir) await rm(cacheDir, { recursive: true, force: true });
    },
  };
}
