/*
 * Checks how the push gateway's address follows from the build settings.
 */
import { beforeEach, expect, test, vi } from "vitest";

beforeEach(() => {
  // The configuration is built once, when its module loads, so each case needs a fresh import
  // after its settings are stubbed.
  vi.resetModules();
  return () => vi.unstubAllEnvs();
});

test.each([
  ["everything comes from one address", {}, `${location.origin}/_matrix/push/v1/notify`],
  ["the page's address isn't the homeserver's, as in a phone app", { VITE_HOMESERVER: "https://hs" }, ""],
  ["a gateway is named", { VITE_HOMESERVER: "https://hs", VITE_PUSH_GATEWAY_URL: "http://push" }, "http://push"],
])("the push gateway where %s", async (_, settings, gateway) => {
  for (const [name, value] of Object.entries(settings)) vi.stubEnv(name, value);
  const { APP_CONFIG } = await import("./config.ts");
  expect(APP_CONFIG.pushGatewayUrl).toBe(gateway);
});
