/*
 * Turns a folder of built files into a handler for Node's HTTP requests. siteFile picks the file
 * and its caching rule for a path; the handler then answers with sendNotFound, a 304 or the
 * content, packed where the type and the client allow it. Packed copies stay in memory as long as
 * the handler does, under a key that holds the file's version, so a changed file is packed anew.
 */
import { readFileSync, statSync } from "node:fs";
import type { IncomingMessage, ServerResponse } from "node:http";
import { extname } from "node:path";
import { promisify } from "node:util";
import { brotliCompress, constants, gzip } from "node:zlib";
import { sendNotFound } from "./sendNotFound.ts";
import { siteFile } from "./siteFile.ts";

const TYPES: Record<string, string> = {
  ".css": "text/css; charset=utf-8",
  ".html": "text/html; charset=utf-8",
  ".ico": "image/x-icon",
  ".jpg": "image/jpeg",
  ".js": "text/javascript; charset=utf-8",
  ".json": "application/json",
  ".mjs": "text/javascript; charset=utf-8",
  ".mp3": "audio/mpeg",
  ".ogg": "audio/ogg",
  ".png": "image/png",
  ".svg": "image/svg+xml",
  ".txt": "text/plain; charset=utf-8",
  ".wasm": "application/wasm",
  ".wav": "audio/wav",
  ".webp": "image/webp",
  ".woff2": "font/woff2",
};

const WORTH_PACKING = /^(text\/|application\/(json|wasm)|image\/svg)/;

const packers = {
  br: (content: Buffer) => promisify(brotliCompress)(content, { params: { [constants.BROTLI_PARAM_QUALITY]: 5 } }),
  gzip: (content: Buffer) => promisify(gzip)(content),
};

/** Serves the built app out of a folder. */
export function builtSite(folder: string) {
  const packed = new Map<string, Promise<Buffer>>();
  const pack = (file: string, version: string, packing: keyof typeof packers) => {
    const key = `${packing} ${version} ${file}`;
    // The map holds the promise, not its result, so requests that come while a file is being
    // packed wait for the same run.
    const content = packed.get(key) ?? packers[packing](readFileSync(file));
    packed.set(key, content);
    return content;
  };

  return async (request: IncomingMessage, response: ServerResponse): Promise<void> => {
    const { pathname } = new URL(request.url ?? "/", "http://site");
    const found = siteFile(folder, pathname, isFile);
    if (!found || !isFile(found.file)) {
      sendNotFound(response, pathname);
      return;
    }
    const { size, mtimeMs } = statSync(found.file);
    // Size and time of change in base 36: 1296 bytes begin the tag with "100-. The quotes belong
    // to an ETag's value.
    const version = `"${size.toString(36)}-${Math.round(mtimeMs).toString(36)}"`;
    const type = TYPES[extname(found.file)] ?? "application/octet-stream";
    response.setHeader("Cache-Control", found.cacheControl);
    response.setHeader("ETag", version);
    response.setHeader("Vary", "Accept-Encoding");
    if (request.headers["if-none-match"] === version) {
      response.writeHead(304).end();
      return;
    }

    const packing = WORTH_PACKING.test(type) ? acceptedPacking(request) : undefined;
    if (packing) response.setHeader("Content-Encoding", packing);
    const content = packing ? await pack(found.file, version, packing) : readFileSync(found.file);
    // The length is that of the bytes as sent, after packing; HEAD gets the same headers without
    // the body.
    response.writeHead(200, { "Content-Type": type, "Content-Length": content.length });
    response.end(request.method === "HEAD" ? undefined : content);
  };
}

function acceptedPacking(request: IncomingMessage): keyof typeof packers | undefined {
  // "gzip, br;q=0.9" becomes gzip, br and q=0.9, and br wins whatever the order.
  const accepted = String(request.headers["accept-encoding"] ?? "").split(/[,;]\s*/);
  return accepted.includes("br") ? "br" : accepted.includes("gzip") ? "gzip" : undefined;
}

/**
 * statSync throws for a missing path, which counts as no file, like a folder.
 */
function isFile(path: string): boolean {
  try {
    return statSync(path).isFile();
  } catch {
    return false;
  }
}
