/*
 * Tests two pure rules with tables: which addresses the phone may read by itself, and which tags
 * make a card.
 */
import { expect, test } from "vitest";
import { isPublicHttpsUrl } from "./fetchLinkPreview.ts";
import { buildLinkPreview } from "./linkPreview.ts";

// Dots at the end don't hide a local suffix, what stands before an @ isn't the host, and 0x7f.1 is
// parsed as 127.0.0.1.
test.each([
  ["https://example.org/a", true],
  ["https://example.org./", true],
  ["http://example.org/", false],
  ["https://printer/", false],
  ["https://printer./", false],
  ["https://printer.LAN/", false],
  ["https://printer.lan./", false],
  ["https://printer.lan../", false],
  ["https://example.org@192.168.0.1/", false],
  ["https://0x7f.1/", false],
  ["https://[::ffff:10.0.0.1]/", false],
  ["https://", false],
])("the phone may read %s: %s", (url, allowed) => {
  expect(isPublicHttpsUrl(url)).toBe(allowed);
});

// A site name alone makes no card, and a blocked title rules one out despite its description.
test.each<[Record<string, string>, object | undefined]>([
  [{ "og:description": "About" }, { description: "About", siteName: "example.org" }],
  [
    { "og:title": "Title", "og:site_name": "Site" },
    { title: "Title", siteName: "Site" },
  ],
  [{ "og:site_name": "Site" }, undefined],
  [{ "og:title": "环境异常", "og:description": "About" }, undefined],
])("the tags %j make the card %j", (tags, card) => {
  const url = "https://www.example.org/a";
  // toEqual passes over undefined properties, so the rows needn't list them.
  expect(buildLinkPreview(url, (key) => tags[key], undefined)).toEqual(card && { url, ...card });
});
