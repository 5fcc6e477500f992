/*
 * Runs drafts through composeMessage and compares the body, HTML and mentions that would go out.
 * The later tests close the circle: the HTML made from a draft is read back with readMentionsBack
 * or editableText and has to give the same mentions, or the same draft. That way sending and
 * editing can't drift apart unnoticed.
 */
import { expect, test } from "vitest";
import { readMentionsBack } from "../mentions/mentionLinks.ts";
import { composeMessage } from "./composeMessage.ts";
import { editableText, withUnfinishedEdit } from "./editableText.ts";

const LINK = '<a href="https://matrix.to/#/@ann:server">@Ann</a>';

/** The last "@Ann" of the text is a mention. */
function draftOf(text: string, markdown = false) {
  const position = text.lastIndexOf("@Ann");
  return { text, markdown, mentions: position < 0 ? [] : [{ userId: "@ann:server", displayName: "Ann", position }] };
}

// No HTML is expected where the plain body says it all, as in the second row, which has Markdown
// on but nothing to format. A mention always needs HTML for its link, even with Markdown off. In
// the last row the mention is down to its name, as a link can't hold another link.
test.each([
  ["**bold**", false, undefined],
  ["1 < 2, see <b> in snake_case_words:\n\nhttps://a.bc/_x_ or ann@a.bc, 2 * 3 * 4", true, undefined],
  [
    "|a|\n|-|\n|b|",
    true,
    "<table>\n<thead>\n<tr>\n<th>a</th>\n</tr>\n</thead>\n<tbody><tr>\n<td>b</td>\n</tr>\n</tbody></table>",
  ],
  ["## Plan", true, "<h2>Plan</h2>"],
  ["one\n\n---", true, "<p>one</p>\n<hr />"],
  ["1) one", true, "<ol>\n<li>one</li>\n</ol>"],
  ["3\\. May", true, "3. May"],
  ["**bold**", true, "<strong>bold</strong>"],
  ["_one_\n\ntwo", true, "<p><em>one</em></p>\n<p>two</p>"],
  ["*x* <script>alert(1)</script>", true, "<em>x</em> &lt;script&gt;alert(1)&lt;/script&gt;"],
  ["1 < 2 @Ann\n**no**", false, `1 &lt; 2 ${LINK}<br/>**no**`],
  ["@Ann **please** check", true, `${LINK} <strong>please</strong> check`],
  ["`code`\n@Ann", true, `<code>code</code><br />${LINK}`],
  ["- one\n- ask @Ann today\n- two", true, `<ul>\n<li>one</li>\n<li>ask ${LINK} today</li>\n<li>two</li>\n</ul>`],
  ["a mention: **see @Ann now**", true, `a mention: <strong>see ${LINK} now</strong>`],
  ["> @Ann asked\n\nyes", true, `<blockquote>\n<p>${LINK} asked</p>\n</blockquote>\n<p>yes</p>`],
  ["ask [@Ann](https://a.bc)", true, `ask <a href="https://a.bc" target="_blank" rel="noopener noreferrer">@Ann</a>`],
])("%j with Markdown %s goes out as %s", (text, markdown, html) => {
  const message = composeMessage(draftOf(text, markdown));
  expect(message.body).toBe(text);
  expect(message.formatted_body).toBe(html);
});

test.each([
  ["hello", undefined],
  ["@all look", { user_ids: [], room: true }],
  ["type `@all` there", undefined],
  ["> @room said", undefined],
  ["@Ann look", { user_ids: ["@ann:server"] }],
  ["@Ann and @all", { user_ids: ["@ann:server"], room: true }],
])("%j mentions %j", (text, mentions) => {
  expect(composeMessage(draftOf(text))["m.mentions"]).toEqual(mentions);
});

test.each(["Q & A @Ann please check", "**first** @Ann", "@Anna or @Ann"])("an edit finds the mention of %j", (text) => {
  const draft = draftOf(text, true);
  expect(readMentionsBack(text, composeMessage(draft).formatted_body ?? "")).toEqual(draft.mentions);
});

// The label holds no mention link to read back, so Ann is found only because she is passed in as
// one of the people. Her unmatched bracket would upset the brackets of the label if her name stood
// there while the Markdown is rendered.
test("an edit leaves a link whole whose label mentions somebody with signs in their name", () => {
  const ann = { userId: "@ann:server", displayName: "Ann [ops" };
  const text = "**See** [@Ann [ops](https://a.bc)";
  const { formatted_body: html = "" } = composeMessage({ text, mentions: [{ ...ann, position: 9 }], markdown: true });
  const edited = { text, mentions: readMentionsBack(text, html, [ann]), markdown: true };
  expect(composeMessage(edited).formatted_body).toBe(html);
});

test("an edit that is put off comes back with its mentions, and is still written as its message was", () => {
  // This message has HTML only for its mention and line break, which mustn't count as a sign of
  // Markdown.
  const content = { msgtype: "m.text", body: "see", format: "org.matrix.custom.html", formatted_body: `${LINK}<br/>` };
  const row = { eventId: "$1", roomId: "!a", sender: "@me:server", type: "m.room.message", content, timestamp: 1 };
  expect(editableText(row).markdown).toBe(false);
  // One draft has Markdown on and one off; the asterisks in "2*3*4" have to survive as they are.
  for (const draft of [draftOf("**see** @Ann", true), draftOf("2*3*4 @Ann")]) {
    expect(editableText(withUnfinishedEdit(row, draft))).toEqual(draft);
  }
  // Bold text, by contrast, can only have come from formatting, so the edit opens with Markdown
  // on.
  const inMarkdown = { ...row, content: { ...content, formatted_body: "<strong>see</strong>" } };
  expect(editableText(inMarkdown).markdown).toBe(true);
});

test("markup in a name or an ID stays text, there and back", () => {
  // A raw quote in the ID would end the href early, and raw tags in the name would become
  // elements; both are escaped on the way out and decoded on the way back.
  const mention = { userId: '@m"onclick="x:server', displayName: "<b>M</b> & co", position: 0 };
  const text = `@${mention.displayName} hi`;
  const html = composeMessage({ text, mentions: [mention], markdown: true }).formatted_body ?? "";
  expect(html).not.toMatch(/<b>|"onclick/);
  expect(readMentionsBack(text, html)).toEqual([mention]);
  // A link whose name is nowhere in the text is dropped, rather than kept with a position of -1.
  expect(readMentionsBack("nobody here", html)).toEqual([]);
});
