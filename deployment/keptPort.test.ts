// @vitest-environment node
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { connect, createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { freePort } from "./freePort.ts";
import { takeKeptPort } from "./keptPort.ts";

test("the app comes back to its first port, whoever had it in between", async () => {
  // The inner folder doesn't exist yet, so the first start also has to make it before it can write
  // the port down.
  const folder = join(await mkdtemp(join(tmpdir(), "wyndlark-port-")), "data");
  const wished = await freePort();
  const other = createServer();
  await once(other.listen(wished, "127.0.0.1"), "listening");
  // The wished port is taken, so startLocalServer goes up one by one, and the port it ends on is
  // higher.
  const first = await takeKeptPort(folder, wished);
  const { port } = first.at;
  expect(port).toBeGreaterThan(wished);

  // The system holds on to a connection that the server's end has closed.
  first.at.open((_, response) => response.end());
  const visitor = connect(port, "127.0.0.1").resume();
  visitor.write("GET / HTTP/1.1\r\nHost: localhost\r\n\r\n");
  await once(visitor, "data");
  await first.at.stop();
  other.close();
  // The wished port is free again by now, so only the number in the file can lead back to the
  // first one.
  const again = await takeKeptPort(folder, wished);
  expect(again).toMatchObject({ at: { port }, kept: port });

  await again.at.stop();
  const stranger = createServer();
  await once(stranger.listen(port, "127.0.0.1"), "listening");
  const elsewhere = await takeKeptPort(folder, wished);
  // Being turned away once leaves the file as it was, which the last start below relies on.
  expect(elsewhere.at.port).not.toBe(port);
  expect(elsewhere.kept).toBe(port);
  await elsewhere.at.stop();
  stranger.close();
  // Until the stranger has closed, the port may still be held, and the next start would pass it
  // by.
  await once(stranger, "close");

  const back = await takeKeptPort(folder, wished);
  expect(back.at.port).toBe(port);
  await back.at.stop();
  await rm(join(folder, ".."), { recursive: true });
});
