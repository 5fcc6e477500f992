import type { ServerResponse } from "node:http";
import { DOWNLOADS } from "./siteFile.ts";

export function sendNotFound(response: ServerResponse, path: string): void {
  // A download is piped into a shell: the sentence is a comment there.
  const text = path.startsWith(DOWNLOADS) ? "# This server does not offer that download.\n" : "Not found";
  response.writeHead(404, { "Content-Type": "text/plain" }).end(text);
}
