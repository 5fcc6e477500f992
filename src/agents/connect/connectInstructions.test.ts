/*
 * Checks which connector an install address leads to, and the lines of the instructions where
 * moving an agent differs from connecting it.
 */
import { expect, test, vi } from "vitest";
import { buildConnectInstructions, cliNameForInstallUrl } from "./connectInstructions.ts";

// Fixes the production host, so that the expected names don't hang on the configuration of the
// build.
vi.mock("../../app/config.ts", () => ({ APP_CONFIG: { productionHost: "chat.example" } }));

// The port counts as part of the host, and an address without a host counts as production.
test.each([
  ["https://chat.example/install.sh", "wyndlark-cli"],
  ["https://chat.example:8443/install.sh", "wyndlark-cli-dev"],
  ["http://localhost:8008/install.sh", "wyndlark-cli-dev"],
  ["/install.sh", "wyndlark-cli"],
])("%s installs %s", (url, cli) => expect(cliNameForInstallUrl(url)).toBe(cli));

const linesOf = (move: boolean) =>
  buildConnectInstructions("@scout:chat.example", "https://chat.example/install.sh", move).split("\n");

test("the instructions name the agent without its server, and how to move it", () => {
  expect(linesOf(false)).toHaveLength(6);
  // Index 2, as the opening sentence and the install step come before it.
  expect(linesOf(false)[2]).toMatch(/^2\. Run: wyndlark-cli connect @scout \(it works out/);
  expect(linesOf(true)[2]).toMatch(/^2\. Run: wyndlark-cli connect @scout --move \(it works out/);
  expect(linesOf(true)[4]).toContain("don't ask me again");
});
