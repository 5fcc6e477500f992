// @vitest-environment node
import { mkdtemp, rm } from "node:fs/promises";
import { createServer } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { ask, isListening } from "./homeserverLine.ts";

test("a crowd gets through to a socket file that lets one wait at a time", async () => {
  const folder = await mkdtemp(join(tmpdir(), "wyndlark-socket-"));
  const socketFile = join(folder, "here.sock");
  // Nothing has made the file yet, so the connection fails with another code than EAGAIN, and that
  // counts as nobody listening.
  expect(await isListening(socketFile)).toBe(false);
  const server = createServer((request, response) => response.end(request.url));
  // The short queue is the point: fifty requests at once can overfill it.
  await new Promise<void>((resolve) => server.listen({ path: socketFile, backlog: 1 }, resolve));
  expect(await isListening(socketFile)).toBe(true);
  const paths = Array.from({ length: 50 }, (_, place) => `/${place}`);
  const answers = await Promise.all(paths.map((path) => ask({ url: "", socketFile }, path)));
  // The server echoes each path and Promise.all keeps the order, so place 7 must hold "/7".
  expect(answers.map(({ content }) => content)).toEqual(paths);
  server.close();
  await rm(folder, { recursive: true });
});
