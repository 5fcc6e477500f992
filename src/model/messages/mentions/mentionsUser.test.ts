/*
 * Checks when a message content counts as mentioning Bob: by declaration, by a link in the HTML,
 * by name, or by a call on the room outside quotes and code. Two further tests cover repeated
 * questions about one content and the time that deep nesting takes.
 */
import { expect, test } from "vitest";
import { mentionsEveryone } from "./mentionsEveryone.ts";
import { mentionsUser } from "./mentionsUser.ts";

const BOB = "@bob:server";
const link = (id: string) => `<a href="https://matrix.to/#/${id}">him</a>`;

test.each<[Record<string, unknown>, boolean]>([
  [{ body: "nothing", "m.mentions": { user_ids: [BOB] } }, true],
  [{ body: "nothing", "m.mentions": { room: true } }, true],
  [{ body: "@bob", "m.mentions": {} }, false],
  [{ body: "Hello @bob." }, true],
  [{ body: "@bob (b+), look" }, true],
  [{ body: "@BOB:server!" }, true],
  [{ body: "hello@bob @bobby @bob-x @bob.smith @bob:other" }, false],
  [{ body: "him", formatted_body: link(encodeURIComponent(BOB)) }, true],
  [{ body: "him", formatted_body: link(`${BOB}.org`) }, false],
  [{ body: "**@ROOM**!" }, true],
  [{ body: "@room:x `@room`\n\n> @all" }, false],
  [{ body: "> a\n@all\n\n    @all\n~~~\n```\n@all\n~~~" }, false],
  [{ body: "> a\n\n```\nb\n```\n- @all" }, true],
  [{ body: "@room", formatted_body: "<mx-reply><blockquote>a <code>b</code> @room</blockquote></mx-reply>ok" }, false],
  [{ body: "@room", formatted_body: "<blockquote><blockquote>a</blockquote> @room</blockquote>" }, false],
  [{ body: "@room", formatted_body: "<pre><code>a</code></pre><p>@room</p>" }, true],
  [{ body: { text: "@bob" }, formatted_body: 7, "m.mentions": "all" }, false],
])("%j mentions Bob: %s", (content, expected) => {
  expect(mentionsUser(content, BOB, "Bob (B+)")).toBe(expected);
});

test("the answer about one message follows the question", () => {
  // One object for all three calls, as answers are kept by content. Without the room flag in the
  // question, the second call would get the first one's true; without the name, the third would
  // get the second one's false.
  const content = { body: "@all and @Ann" };
  expect(mentionsUser(content, BOB, "Bob")).toBe(true);
  expect(mentionsUser(content, BOB, "Bob", false)).toBe(false);
  expect(mentionsUser(content, BOB, "Ann", false)).toBe(true);
});

test("deeply nested code is stripped in one pass", () => {
  const started = performance.now();
  expect(mentionsEveryone(`${"<code>".repeat(50_000)} @room ${"</code>".repeat(50_000)}`, true)).toBe(false);
  expect(performance.now() - started).toBeLessThan(4000);
});
