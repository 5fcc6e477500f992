/*
 * Checks which parts of a body get links, mentions and chips, and that the rest of the markup
 * stays as it was.
 */
import { expect, it } from "vitest";
import { insertIdChipSlots, linkAddressesInHtml, linkMentionsInHtml } from "./decorateHtml.ts";

const NEW_TAB = ' target="_blank" rel="noopener noreferrer"';
const link = (href: string, label = href) => `<a href="${href}"${NEW_TAB}>${label}</a>`;

it("makes links of the addresses that are none yet", () => {
  const written = `${link("https://a.test/1")} <code>https://a.test/2</code>`;
  expect(linkAddressesInHtml(`${written} (https://a.test/3)`)).toBe(`${written} (${link("https://a.test/3")})`);
});

it("adds mentions and chips outside links and code blocks only", () => {
  // The name holds a tag, to show that a label goes in as text and comes out escaped.
  const members = [{ userId: "@ann:a.test", name: "<b>Ann" }];
  expect(linkMentionsInHtml("@ann <code>@ann</code><a>@ann</a>", members)).toBe(
    `${link("https://matrix.to/#/%40ann%3Aa.test", "@&lt;b&gt;Ann")} <code>@ann</code><a>@ann</a>`,
  );
  const id = "$abcdefgh";
  const slot = `<span data-id-chip="${id}"></span>`;
  // Code blocks, links and ids outside the references stay untouched, while inline code that holds
  // just the id becomes a slot.
  const untouched = `<pre><code>${id}</code></pre><a>${id}</a> $otherone`;
  expect(insertIdChipSlots(`${id}, ${id} <code>${id}</code>${untouched}`, [{ id, full: false }])).toBe(
    `${slot}, ${slot} ${slot}${untouched}`,
  );
});
