/*
 * Checks the version gate with user agents on both sides of 16.4, and with ones that it must let
 * through whatever version they name.
 */
import { expect, test } from "vitest";
import { detectOutdatedWebKit } from "./webkitGate.ts";

const phone = (os: string, browser: string) =>
  `Mozilla/5.0 (iPhone; CPU iPhone OS ${os} like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) ${browser}`;
const mac = (browser: string) => `Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 ${browser}`;

// On a phone the system's number decides, whichever browser runs: 15_6 with CriOS/120 is reported
// as 15.6. Patch numbers drop out, so 16_3_1 becomes 16.3.
test.each([
  [phone("16_3_1", "Version/16.3 Mobile/15E148 Safari/604.1"), { kind: "ios", version: "16.3" }],
  [phone("15_6", "CriOS/120.0.0.0 Mobile/15E148 Safari/604.1"), { kind: "ios", version: "15.6" }],
  [phone("16_4", "Version/16.4 Mobile/15E148 Safari/604.1"), undefined],
  [phone("17_0", "FxiOS/120.0 Mobile/15E148"), undefined],
  [mac("(KHTML, like Gecko) Version/16.3.1 Safari/605.1.15"), { kind: "safari", version: "16.3" }],
  [mac("(KHTML, like Gecko) Version/16.4 Safari/605.1.15"), undefined],
  [mac("(KHTML, like Gecko) Version/15.0 Chrome/120.0.0.0 Safari/537.36"), undefined],
  ["Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/605.1.15 Version/15.0 Safari/605.1.15", undefined],
])("%s", (userAgent, report) => expect(detectOutdatedWebKit(userAgent)).toEqual(report));
