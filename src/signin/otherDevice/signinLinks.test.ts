/*
 * Checks that a built claim link survives parsing, with white space around it and reserved
 * characters in its values, and which other texts are refused.
 */
import { expect, test } from "vitest";
import { buildSigninClaimLink, parseSigninClaimLink } from "./signinLinks.ts";

const offer = { offerId: "o/1 &", scan: "s+2=" };

test.each([
  [` ${buildSigninClaimLink(offer)}\n`, offer],
  ["wyndlark://claim?o=1&s=2", undefined],
  ["wyndlark:///claim?o=1&s=2", { offerId: "1", scan: "2" }],
  ["wyndlark://signin/claims?o=1&s=2", undefined],
  ["wyndlark://signin/claim?o=1", undefined],
  ["https://example.com/signin/claim?o=1&s=2", undefined],
  ["see you at 8", undefined],
])("%s", (text, expected) => {
  expect(parseSigninClaimLink(text)).toEqual(expected);
});
