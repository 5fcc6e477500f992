// @vitest-environment-options {"url": "https://app.example/"}
import { expect, test, vi } from "vitest";
import { patchFetchForServerEntry } from "./patchFetchForServerEntry.ts";

test("every way to ask the homeserver goes through the entry", async () => {
  const fetched = vi.fn(async (_input: RequestInfo | URL, _init?: RequestInit) => new Response());
  const open = vi.fn();
  // The patch replaces `open` on the prototype, so a class of the test's own keeps the real
  // XMLHttpRequest unchanged.
  class FakeRequest {
    open(...args: unknown[]) {
      open(...args);
    }
  }
  const scope = { fetch: fetched, XMLHttpRequest: FakeRequest as unknown as typeof XMLHttpRequest };
  // The scope is changed in place: the calls below go through its new `fetch`, while `fetched`
  // records what reaches the old one.
  patchFetchForServerEntry(scope, (url) => url.replace("https://hs.example/", "https://entry.example/"));

  const init = { method: "PUT" };
  await scope.fetch("https://hs.example/a", init);
  await scope.fetch(new URL("https://hs.example/b"));
  // A Request can't change its address, so a new one is expected, with the method and headers
  // carried over.
  await scope.fetch(new Request("https://hs.example/c", { method: "POST", headers: { "x-kept": "1" } }));
  const untouched = new Request("https://elsewhere.example/d");
  await scope.fetch(untouched);
  const [text, url, request, other] = fetched.mock.calls.map(([input]) => input);
  expect(fetched.mock.calls[0]).toEqual(["https://entry.example/a", init]);
  expect(text).toBe("https://entry.example/a");
  expect(String(url)).toBe("https://entry.example/b");
  expect(request).toMatchObject({ url: "https://entry.example/c", method: "POST" });
  expect((request as Request).headers.get("x-kept")).toBe("1");
  // Compares identity: a request whose address stays the same must be passed on itself, not as a
  // copy.
  expect(other).toBe(untouched);

  // The third argument must arrive too, as it decides whether the request is asynchronous.
  new scope.XMLHttpRequest().open("GET", new URL("https://hs.example/e"), false);
  expect(open).toHaveBeenCalledWith("GET", "https://entry.example/e", false);
});
