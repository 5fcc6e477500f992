/*
 * Runs the names that the app makes of 30 user agents, six systems by five browsers, through the
 * server's pattern, which must return them unchanged, while anything else must come back as an
 * empty string.
 */
import { expect, it } from "vitest";
import { browserDeviceName } from "../../../src/app/session/signIn/deviceName.ts";
import { knownDeviceName } from "./knownDeviceName.ts";

const BROWSERS = ["Firefox/149.0", "Chrome/149.0 Edg/149.0", "Chrome/149.0", "Version/19.0 Safari/605.1", "Other/1.0"];
const SYSTEMS = ["Windows NT 10.0", "iPhone", "Macintosh", "X11; Linux x86_64", "Linux; Android 16", "Other"];
const agents = SYSTEMS.flatMap((system) => BROWSERS.map((browser) => `Mozilla/5.0 (${system}) ${browser}`));

it.each([...agents.map(browserDeviceName), "Wyndlark App (iOS)", "Wyndlark App (Android)"])("knows %s", (name) => {
  expect(knownDeviceName(name)).toBe(name);
});

// The first and third begin with a valid name and fail for what follows it: the pattern has to
// match the whole text.
it.each(["Wyndlark Chrome (Mac), open http://example.org", "Tap any number", "Wyndlark Chrome (Mac)\n!", "", 7])(
  "has no name for %j",
  (name) => {
    expect(knownDeviceName(name)).toBe("");
  },
);
