/*
 * Checks that networkOf leaves IPv4 addresses whole, unwraps those mapped into IPv6, and cuts
 * other IPv6 addresses to three groups without leading zeros.
 */
import { expect, it } from "vitest";
import { networkOf } from "./callerOf.ts";

it.each([
  ["203.0.113.7", "203.0.113.7"],
  ["::ffff:203.0.113.7", "203.0.113.7"],
  ["::1", "0:0:0"],
  ["2001:db8:0:1::1", "2001:db8:0"],
  ["2001:DB8::1:ffff:1:2:3", "2001:db8:0"],
  ["2001:0db8:0000:00ff:ffff:ffff:ffff:ffff", "2001:db8:0"],
  ["2001:db8:1::1", "2001:db8:1"],
  ["fe80::1%eth0", "fe80:0:0"],
  ["", ""],
])("counts %s as %s", (address, network) => {
  expect(networkOf(address)).toBe(network);
});
