/*
 * Checks which addresses authenticatedMediaUrl rewrites, and how respondToRange cuts parts out of
 * a buffered download. Fetch is replaced by a mock whose answer each test can choose through
 * `serve`. The module under test keeps its last download between tests, so the tests that need a
 * fresh one use an address of their own.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { authenticatedMediaUrl } from "./media.ts";
import { respondToRange } from "./ranges.ts";

/**
 * No response gives an empty array; a body that breaks off makes this reject.
 */
const bytes = async (response?: Response) => new Uint8Array((await response?.arrayBuffer()) ?? []);

describe("which requests get the user's token, and where they go", () => {
  const homeserver = "https://hs.example";
  const current = `${homeserver}/_matrix/client/v1/media`;
  // The fourth row has a media path only in its query, and the fifth has another origin: both must
  // give undefined.
  test.each([
    [
      `${homeserver}/_matrix/media/v3/thumbnail/example.org/abc?width=64`,
      `${current}/thumbnail/example.org/abc?width=64`,
    ],
    [`${homeserver}/_matrix/client/v3/media/download/example.org/abc`, `${current}/download/example.org/abc`],
    [`${current}/download/example.org/abc`, `${current}/download/example.org/abc`],
    [`${homeserver}/_matrix/client/v3/account/whoami?x=/_matrix/media/v3/download/`, undefined],
    ["https://elsewhere.example/_matrix/client/v1/media/download/example.org/abc", undefined],
  ])("%s", (requested, fetched) => expect(authenticatedMediaUrl(requested, homeserver)).toBe(fetched));
});

describe("parts of a file", () => {
  // The values repeat every 251 bytes, so a part cut a few bytes off its place doesn't compare
  // equal.
  const file = Uint8Array.from({ length: 1000 }, (_, index) => index % 251);
  // The announced length stays 1000 whatever the body holds, which lets a test serve a download
  // that ends short.
  const whole = (body: BodyInit = file) => new Response(body, { headers: { "content-length": "1000" } });
  let serve = whole;
  const load = vi.fn(async () => serve());

  beforeEach(() => {
    load.mockClear();
    serve = whole;
    vi.stubGlobal("fetch", load);
  });
  afterEach(() => vi.unstubAllGlobals());

  // An end past the file is cut to its last byte: 990-5000 becomes 990-999. A start of 2000 lies
  // beyond 999, and 500 lies beyond 200, so both give 416.
  test.each([
    ["bytes=0-", 206, "bytes 0-999/1000", file],
    ["bytes=10-19", 206, "bytes 10-19/1000", file.slice(10, 20)],
    ["bytes=990-5000", 206, "bytes 990-999/1000", file.slice(990)],
    ["bytes=2000-", 416, "bytes */1000", new Uint8Array()],
    ["bytes=500-200", 416, "bytes */1000", new Uint8Array()],
  ])("%s", async (range, status, contentRange, content) => {
    const part = await respondToRange("/film", range);
    expect(part?.status).toBe(status);
    expect(part?.headers.get("content-range")).toBe(contentRange);
    expect(await bytes(part)).toEqual(content);
  });

  // These forms don't match the range pattern, so undefined comes back before anything is fetched.
  test.each(["bytes=-500", "bytes=0-1,5-6", "bytes = 0-1"])("%s is left to the server", async (range) => {
    expect(await respondToRange("/film", range)).toBeUndefined();
    expect(load).not.toHaveBeenCalled();
  });

  test("one download serves all parts, also those asked for at once and before it has arrived", async () => {
    let arrive!: (bytes: Uint8Array | undefined) => void;
    const body = new ReadableStream({
      start: (controller) => {
        arrive = (next) => (next ? controller.enqueue(next) : controller.close());
      },
    });
    serve = () => whole(body);
    const [end, start] = await Promise.all([
      respondToRange("/arriving", "bytes=900-"),
      respondToRange("/arriving", "bytes=0-9"),
    ]);
    // The second request finds the address among the downloads being opened and waits for that
    // one.
    expect(load).toHaveBeenCalledTimes(1);
    arrive(file.slice(0, 500));
    // Bytes 0 to 9 are complete after the first 500 arrive, while the part from 900 still waits.
    expect(await bytes(start)).toEqual(file.slice(0, 10));
    arrive(file.slice(500));
    arrive(undefined);
    expect(await bytes(end)).toEqual(file.slice(900));
  });

  test("a download that ended short fails its readers, and the next request starts anew", async () => {
    serve = () => whole(file.slice(0, 300));
    const broken = await respondToRange("/broken", "bytes=200-");
    // The reader gets bytes 200 to 299, then the error, since 300 of the announced 1000 arrived.
    await expect(bytes(broken)).rejects.toThrow("Download failed");
    serve = whole;
    expect(await bytes(await respondToRange("/broken", "bytes=200-"))).toEqual(file.slice(200));
  });

  // The 404 isn't an ok answer, and the second response has no content-length, which reads as 0.
  test("what can't be buffered is handed on as it came", async () => {
    serve = () => new Response("gone", { status: 404, headers: { "content-length": "4" } });
    expect((await respondToRange("/unbuffered", "bytes=0-"))?.status).toBe(404);
    serve = () => new Response("no length");
    expect((await respondToRange("/unbuffered", "bytes=0-"))?.status).toBe(200);
  });
});
