// @vitest-environment-options {"url": "https://app.example/"}
import { beforeEach, expect, test, vi } from "vitest";

/**
 * Vitest lifts `vi.mock` above the other code, so the function that its factory uses is lifted
 * too.
 */
const isIOS = vi.hoisted(() => vi.fn(() => true));
vi.mock("../platform.ts", () => ({ isIOS }));
vi.mock("../config.ts", () => ({ APP_CONFIG: { chinaEntry: "https://entry.example/hs/" } }));
vi.mock("../session/homeserver.ts", () => ({ HOMESERVER_BASE_URL: "https://hs.example" }));

/**
 * The module works out its entry once, while it loads: the country has to be set before this
 * import.
 */
async function rewrite(country: string, url: string): Promise<string> {
  vi.stubGlobal("wyndlarkStoreCountry", country);
  const { rewriteToServerEntry } = await import("./serverEntry.ts");
  return rewriteToServerEntry(url);
}

// Without this, an import would answer with the module that an earlier country had loaded.
beforeEach(() => {
  vi.resetModules();
});

// The third address only begins like the homeserver's: no slash follows "hs.example", so it stays
// as it is.
test.each([
  ["https://hs.example", "https://entry.example/hs"],
  ["https://hs.example/_matrix/client/versions?a=1", "https://entry.example/hs/_matrix/client/versions?a=1"],
  ["https://hs.example.org/", "https://hs.example.org/"],
  ["https://elsewhere.example/", "https://elsewhere.example/"],
])("from China's App Store %s is reached at %s", async (url, entry) => expect(await rewrite("CHN", url)).toBe(entry));

test("nobody else takes the entry", async () => {
  expect(await rewrite("DEU", "https://hs.example/a")).toBe("https://hs.example/a");
  vi.resetModules();
  isIOS.mockReturnValue(false);
  expect(await rewrite("CHN", "https://hs.example/a")).toBe("https://hs.example/a");
});
