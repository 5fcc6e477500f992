/*
 * Checks when a message's HTML counts as hiding words that its text has, with pairs that differ
 * only in layout, links or emoji as the counterpart.
 */
import { expect, it } from "vitest";
import { leavesOutWords } from "./leavesOutWords.ts";

// In the first row `<main>` goes as a tag, so five of six words are left: true. In the last, the
// HTML has three words and the text two, so it hides none.
it.each([
  ["Delete <b>every</b> branch but <main> &notify;", "Delete **every** branch but <main> &notify;", true],
  ["Delete main, <i>not</i> <main>", "Delete main, _not_ <main>", true],
  ["<b>All</b> <!-- and their data -->", "**All** <!-- and their data -->", true],
  ["<b>All</b> but &lt;main&gt;", "**All** but <main>", false],
  ['<a href="https://a.test/b">a</a> <pre><code class="language-js">b', "[a](https://a.test/b)\n```js\nb\n```", false],
  ['<a href="https://matrix.to/#/@ann:a.test">ann</a> <b>Hi</b>', "@ann:a.test **Hi**", false],
  ['<b>Done</b> <img data-mx-emoticon src="mxc://a.test/b" alt=":party:"> 🎉', "**Done** :party: :tada:", false],
  ["<b>Done</b>:<br><font color='red'>a</font>", "**Done**:<br><font color='red'>a</font>", false],
  ["<b>Drop</b> <table>", "**Drop** <table>", true],
  ["<h1>Failed</h1> See the <table>", "Build report", false],
])("%s of %j: %s", (html, text, expected) => expect(leavesOutWords(html, text)).toBe(expected));
