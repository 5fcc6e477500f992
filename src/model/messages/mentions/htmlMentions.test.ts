/*
 * Runs pairs of a text and its HTML through mentionsOfPlainHtml and checks which words of the text
 * come back as mentions, and of whom. A list, even an empty one, means that the HTML adds nothing
 * to the text; undefined means that it does.
 */
import { expect, it } from "vitest";
import { mentionsOfPlainHtml } from "./htmlMentions.ts";

const ANN = "@ann:a.test";
const ann = (label: string, id = ANN) => `<a href="https://matrix.to/#/${id}">${label}</a>`;

/** The mentioned words, or nothing where the HTML is worth showing. */
it.each<[text: string, html: string, mentioned: string[] | undefined]>([
  ["if x:\n    @Ann Lee\u00a0& co", `if x:<br/>    ${ann("@Ann Lee")}&nbsp;&amp; co`, ["@Ann Lee"]],
  ["Ann: tell Ann\n\nnow", `<p>Ann: tell ${ann("Ann", "%40ann%3Aa.test")}</p>\n<p>now</p>`, ["Ann"]],
  ["see https://a.test/", '<div>see <a href="https://a.test/">https://a.test/</a></div>', []],
  ["see here", 'see <a href="https://a.test/">here</a>', undefined],
  ["@Ann **now**", `${ann("@Ann")} <strong>now</strong>`, undefined],
  ["3\\. May", "3. May", undefined],
])("%j with the HTML %s", (text, html, mentioned) => {
  const mentions = mentionsOfPlainHtml(html, text);
  expect(mentions?.map(({ start, end }) => text.slice(start, end))).toEqual(mentioned);
  expect(new Set(mentions?.map(({ userId }) => userId))).toEqual(new Set(mentioned?.length ? [ANN] : []));
  // "Ann" stands there twice, and the words cut out would be the same for both, so only the offset
  // tells that the linked one was found.
  if (text.startsWith("Ann: tell")) expect(mentions?.[0]?.start).toBe(text.lastIndexOf("Ann"));
});
