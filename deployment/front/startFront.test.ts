// @vitest-environment node
import { once } from "node:events";
import { mkdir, mkdtemp, rm, writeFile } from "node:fs/promises";
import { createServer as createHttpServer } from "node:http";
import { connect, createServer, type Server } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { startMailbox } from "../mail/startMailbox.ts";
import { startProviders } from "../oidc/startProviders.ts";
import { devSite } from "./devSite.ts";
import { type Front, startFront } from "./startFront.ts";

let folder: string;
let front: Front;
let homeserverUrl: string;
/** The first line of each request that came through to the homeserver. */
const passed: string[] = [];

/** Answers with the head that the request asks for, however wrong. */
const homeserver = createServer((socket) =>
  socket.once("data", (data) => {
    const [line = ""] = String(data).split("\r\n");
    passed.push(line);
    // The "head" query is decoded and put behind "HTTP/1.1 " as it is, so a test can choose the
    // status line and, with a line break in it, add header lines: "?head=099%20Odd" is answered
    // with "HTTP/1.1 099 Odd".
    const head = new URL(line.split(" ")[1] ?? "", "http://hs").searchParams.get("head") ?? "200 OK";
    socket.end(`HTTP/1.1 ${head}\r\nContent-Length: 2\r\n\r\n{}`);
  }),
);

async function listen(server: Server): Promise<number> {
  // Port 0 has the system pick a free one, which is known only once the server listens.
  await once(server.listen(0, "127.0.0.1"), "listening");
  const address = server.address();
  return typeof address === "object" && address ? address.port : 0;
}

/** Sends what no browser or library would. */
async function ask(target: string, header = "Accept: */*"): Promise<string> {
  const socket = connect(front.port, "127.0.0.1");
  // Written by hand because fetch would resolve the dots and slashes in the target before sending
  // it. "Connection: close" makes the front end the connection, without which toArray() below
  // would go on waiting.
  socket.write(`GET ${target} HTTP/1.1\r\nHost: localhost\r\n${header}\r\nConnection: close\r\n\r\n`);
  return (await socket.toArray()).join("");
}

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), "wyndlark-front-"));
  await writeFile(join(folder, "index.html"), "the app");
  // The homeserver has to listen first, since the front is given its address with the port in it.
  homeserverUrl = `http://127.0.0.1:${await listen(homeserver)}`;
  front = await startFront({
    homeserver: { url: homeserverUrl, serviceToken: "" },
    site: { folder },
    keepsRecord: false,
  });
});

afterAll(async () => {
  await front.stop();
  homeserver.close();
  await rm(folder, { recursive: true });
});

test.each([
  "//127.0.0.1:1/_matrix/x",
  "/\\127.0.0.1:1/_matrix/x",
  "/.//127.0.0.1:1/_matrix/x",
  "http://127.0.0.1:1/_matrix/x",
])("%s names another host and is refused", async (target) => {
  expect(await ask(target)).toMatch(/^HTTP\/1.1 400/);
});

test("the homeserver gets the path that was checked, and never one of its admin interface", async () => {
  // The list is shared by all tests here, so what earlier ones sent is cleared first.
  passed.length = 0;
  // Resolves to "/_synapse/admin/v1/users", which is not among the proxied prefixes, so it stays
  // at the front. The next one resolves to "/_synapse/client/x" and goes through, query included.
  await ask("/_matrix/../_synapse/admin/v1/users");
  await ask("/_synapse/admin/../client/x?a=b");
  expect(passed).toEqual(["GET /_synapse/client/x?a=b HTTP/1.1"]);
});

// Each row is a name, the head that the homeserver answers with, a header for the request and the
// status expected from the front. An undefined header falls back to the default of ask(). 099
// becomes 502 because proxyRequest replaces any status below 200.
test.each([
  ["a request with trailers", "200 OK", "Trailer: Expires", 200],
  ["a status below 100", "099 Odd", undefined, 502],
  ["an answer with trailers", "200 OK\r\nTrailer: Expires", undefined, 200],
  ["a status text that can't be sent", "200 \u0001", undefined, 200],
])("%s doesn't end the process", async (_, head, header, status) => {
  // If the front broke down on the way, the collected text would lack this status line.
  expect(await ask(`/_matrix/x?head=${encodeURIComponent(head)}`, header)).toContain(`HTTP/1.1 ${status}`);
});

test("no other site can frame the app, and a missing download is not the app's page", async () => {
  const { headers } = await fetch(`${front.origin}/chats`);
  expect(headers.get("content-security-policy")).toBe("frame-ancestors 'none'");
  expect(headers.get("x-content-type-options")).toBe("nosniff");
  // The text has to be a shell comment with a line end, as an install command may pipe it into a
  // shell.
  const download = await fetch(`${front.origin}/download/install.sh`);
  expect([download.status, await download.text()]).toEqual([404, expect.stringMatching(/^# .*\n$/)]);
});

// Relies on the shared front being started with keepsRecord off.
test("where real people are served, nothing that strangers send stays in memory", async () => {
  const send = (path: string, body: object) =>
    fetch(front.origin + path, { method: "POST", body: JSON.stringify(body) });
  const notification = { devices: [{ pushkey: "x".repeat(100_000) }] };
  // The statuses show that both reports were accepted, so the empty lists below don't come from a
  // refusal.
  expect((await send("/_matrix/push/v1/notify", { notification })).status).toBe(200);
  expect((await send("/api/client-errors", { kind: "test", message: "x".repeat(30_000) })).status).toBe(204);
  expect([front.pushes, front.clientErrors, front.requests]).toEqual([[], [], []]);
});

test("what fails is printed without the token in its address, and what its sender breaks off isn't printed", async () => {
  const printed = vi.spyOn(console, "error").mockImplementation(() => {});
  const site = { folder };
  // Its log can't be written: there is a file where its folder should be.
  const dataFolder = join(folder, "index.html");
  const failing = await startFront({ homeserver: { url: "", serviceToken: "" }, site, dataFolder, keepsRecord: false });
  // resume() discards what arrives; unread data could keep the socket from closing, and the test
  // waits for that.
  const socket = connect(failing.port, "127.0.0.1").resume();
  // Announces 9 bytes, sends one and hangs up: the request is destroyed but not complete, which
  // the front passes over in silence.
  socket.end("POST /api/client-errors HTTP/1.1\r\nHost: x\r\nContent-Length: 9\r\n\r\n{");
  await once(socket, "close");
  const body = JSON.stringify({ kind: "test", message: "test" });
  await fetch(`${failing.origin}/api/client-errors?access_token=SECRET`, { method: "POST", body });
  // Two requests failed but one line is expected. Only the first argument of each call is
  // compared, as the error itself follows it.
  expect(printed.mock.calls.map(([line]) => line)).toEqual(["POST /api/client-errors failed:"]);
  await failing.stop();
  // Without this, console.error would stay silent for the tests that follow.
  printed.mockRestore();
});

test.each(["http", "https"])("the homeserver hears that browsers come by %s, and to which host", async (scheme) => {
  const site = { folder };
  const publicOrigin = `${scheme}://chat.example.org`;
  // Set up before the request is sent, because once() misses a connection that was made earlier.
  const heard = once(homeserver, "connection").then(async ([socket]) => String((await once(socket, "data"))[0]));
  const behindProxy = await startFront({ homeserver: { url: homeserverUrl, serviceToken: "" }, site, publicOrigin });
  // This request names localhost as its host. As the public name is another, proxyRequest puts
  // "chat.example.org" in its place.
  await fetch(`${behindProxy.origin}/_matrix/x`);
  const head = (await heard).toLowerCase().split("\r\n");
  expect(head).toEqual(expect.arrayContaining([`x-forwarded-proto: ${scheme}`, "host: chat.example.org"]));
  await behindProxy.stop();
});

test("the sources are served, the deployment's data beside them is not", async () => {
  // Both folders get the same file, so that the folder's name alone decides whether it is shown.
  for (const name of ["src", ".data"]) {
    await mkdir(join(folder, name));
    await writeFile(join(folder, name, "file.json"), '{"holds":"CONTENT"}');
  }
  // Created without a handler, since devSite needs the server before it can return the function
  // that serves.
  const server = createHttpServer();
  const site = await devSite(folder, server, false);
  const port = await listen(server.on("request", site.serve));
  const shows = async (path: string) =>
    (await (await fetch(`http://127.0.0.1:${port}${path}`)).text()).includes("CONTENT");
  const ways = (name: string) =>
    ["", `/@fs${folder}`].flatMap((root) =>
      ["", "?import", "?raw"].map((query) => `${root}/${name}/file.json${query}`),
    );

  expect(await Promise.all(ways("src").map(shows))).not.toContain(false);
  expect(await Promise.all(ways(".data").map(shows))).not.toContain(true);
  await site.close();
  server.close();
}, 30_000);

test("the sources' socket answers, and an odd request for it doesn't end the process", async () => {
  const server = createHttpServer();
  const site = await devSite(folder, server, false);
  const port = await listen(server);
  const open = (target: string) =>
    connect(port, "127.0.0.1").end(
      `GET ${target} HTTP/1.1\r\nHost: localhost\r\nConnection: Upgrade\r\nUpgrade: websocket\r\nSec-WebSocket-Protocol: vite-hmr\r\n` +
        "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: AAAAAAAAAAAAAAAAAAAAAA==\r\n\r\n",
    );
  // This target can't be read as an address: the connection ends without a byte. The proper
  // request after it gets 101, the switch to a WebSocket, which shows that the server still runs.
  expect(await open("*:x").toArray()).toEqual([]);
  expect(String(await once(open("/"), "data"))).toContain("101");
  await site.close();
  server.close();
}, 30_000);

test("the providers forget the oldest of a flood of visitors", async () => {
  const { url, stop } = await startProviders();
  // Redirects are not followed, because the code is read from their location header.
  const post = (step: string, body: string) =>
    fetch(`${url}/google/${step}`, { method: "POST", body, redirect: "manual" });
  const codes: string[] = [];
  // Collects 201 codes. The last pushes out the first, so codes[0] is refused while codes[1] still
  // works: 200 are remembered.
  while (codes.length <= 200) {
    const { headers } = await post(`authorize?redirect_uri=${url}`, "email=m@example.org");
    // The query without its "?" is kept whole, and serves as the form body of the token request.
    codes.push(new URL(headers.get("location") ?? "").search.slice(1));
  }
  expect((await post("token", codes[0] ?? "")).status).toBe(400);
  expect((await post("token", codes[1] ?? "")).status).toBe(200);
  await stop();
}, 30_000);

test("the mailbox outlasts a connection that is reset, and a line without an end", async () => {
  const mailbox = await startMailbox();
  // The mailbox may reset this connection, and an error event without a listener would be thrown.
  const endless = connect(mailbox.port, "127.0.0.1").on("error", () => {});
  endless.resume().write("x".repeat(1024 * 1024));
  await vi.waitFor(() => expect(endless.destroyed).toBe(true));
  // The second round shows that the mailbox still greets, with SMTP's 220, after the reset in the
  // first.
  for (let round = 0; round < 2; round++) {
    const socket = connect(mailbox.port, "127.0.0.1");
    expect(String(await once(socket, "data"))).toContain("220");
    await once(socket.resetAndDestroy(), "close");
  }
  await mailbox.stop();
});

test("the mailbox takes mails, but none that a web page sends", async () => {
  const mailbox = await startMailbox();
  const send = async (first: string) => {
    // A whole SMTP dialogue: the empty string parts the mail's headers from its text, and the lone
    // dot ends the mail.
    const talk = ["MAIL FROM:<a@example.org>", "RCPT TO:<ann@example.org>", "DATA", "Subject: Hi", "", "Go", "."];
    const socket = connect(mailbox.port, "127.0.0.1").on("error", () => {});
    // Sent in one go without waiting for replies, as the body of a web request would be.
    socket.write([first, ...talk, "QUIT", ""].join("\r\n"));
    // Once the connection is closed, the mailbox has dealt with the dialogue and its list can be
    // compared.
    await once(socket.resume(), "close");
  };
  for (const method of ["POST", "EHLO"]) await send(`${method} / HTTP/1.1`);
  expect(mailbox.mails).toEqual([]);
  // The same dialogue after a proper greeting is taken, so it was the first line that had the
  // others refused.
  await send("EHLO here");
  expect(mailbox.mails).toMatchObject([{ to: ["ann@example.org"], subject: "Hi" }]);
  await mailbox.stop();
});
