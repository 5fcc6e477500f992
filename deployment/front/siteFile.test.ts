/*
 * Checks which file and cache rule siteFile picks for a path, against a made-up list of files
 * instead of a disk.
 */
import { describe, expect, it } from "vitest";
import { siteFile } from "./siteFile.ts";

const FILES = ["/site/index.html", "/site/service-worker.js", "/site/assets/app-1a2b.js", "/secret"];

describe("siteFile", () => {
  // "/..%2Fsecret" decodes to a path outside "/site", and "/%E0%A4%A" can't be decoded at all:
  // both count as no file and get the page.
  it.each([
    ["/", "/site/index.html", "no-cache"],
    ["/chats/!room:localhost", "/site/index.html", "no-cache"],
    ["/service-worker.js", "/site/service-worker.js", "no-cache"],
    ["/assets/app-1a2b.js", "/site/assets/app-1a2b.js", "public, max-age=31536000, immutable"],
    ["/..%2Fsecret", "/site/index.html", "no-cache"],
    ["/%E0%A4%A", "/site/index.html", "no-cache"],
  ])("answers %s with %s", (pathname, file, cacheControl) => {
    expect(siteFile("/site", pathname, (name) => FILES.includes(name))).toEqual({ file, cacheControl });
  });

  // The second path leaves the folder once decoded, but its raw form starts with "/assets/", so
  // the page doesn't stand in.
  it.each(["/assets/app-0000.js", "/assets/..%2F..%2Fsecret"])("has nothing for %s", (pathname) => {
    expect(siteFile("/site", pathname, (name) => FILES.includes(name))).toBeUndefined();
  });
});
