/*
 * Checks which address a media URI and an optional width give, and that what can't be addressed
 * gives null. The base URL ends in a slash, so the expected addresses also show that it isn't
 * doubled.
 */
import { expect, test } from "vitest";
import { mxcToAuthenticatedUrl } from "./mxcToAuthenticatedUrl.ts";

const MEDIA = "https://home.example/_matrix/client/v1/media";

test.each([
  ["mxc://server/id", undefined, `${MEDIA}/download/server/id`],
  ["mxc://server/id", 96, `${MEDIA}/thumbnail/server/id?width=96&height=&method=scale`],
  ["mxc://a?b/c#d", undefined, `${MEDIA}/download/a%3Fb/c%23d`],
  ["mxc://../..", undefined, null],
  ["mxc://server/\ud800", undefined, null],
  ["mxc://server", undefined, null],
  ["https://other.example/id", undefined, null],
])("%j at a width of %s is fetched from %s", (mxc, width, url) => {
  expect(mxcToAuthenticatedUrl(mxc, "https://home.example/", width)).toBe(url);
});
