import { expect, it } from "vitest";
import { lineOf } from "./callerOf.ts";

it.each([
  ["203.0.113.7", "203.0.113.7"],
  ["::ffff:203.0.113.7", "203.0.113.7"],
  ["::1", "127.0.0.1"],
  ["2001:db8:0:1::1", "2001:db8:0:1"],
  ["2001:DB8::1:ffff:1:2:3", "2001:db8:0:1"],
  ["2001:0db8:0000:0001:ffff:ffff:ffff:ffff", "2001:db8:0:1"],
  ["2001:db8:0:2::1", "2001:db8:0:2"],
  ["fe80::1%eth0", "fe80:0:0:0"],
  ["", ""],
])("counts %s as %s", (address, line) => {
  expect(lineOf(address)).toBe(line);
});
