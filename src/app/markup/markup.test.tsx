/*
 * Checks what becomes of Markdown and foreign HTML on the way to the screen: the sanitiser, the
 * bounds on heavy markup, the Markdown renderer and the React view. Most cases are rows of input
 * and the exact string expected, so the order of attributes and the way empty elements are closed
 * count too. The last test mounts the view, because inline parts exist only as React elements.
 */
import { act } from "react";
import { createRoot } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { describe, expect, it, vi } from "vitest";
import { boundedBeginning, boundedHtml } from "./boundedHtml.ts";
import { MarkdownView } from "./MarkdownView.tsx";
import { renderMarkdownBeginning, renderMarkdownHtml } from "./renderMarkdownHtml.ts";
import { sanitizeMessageHtml, sanitizeOutgoingHtml } from "./sanitize.ts";

/**
 * Begins with a blank, so that it can follow `<a` directly when the sanitiser has dropped the
 * `href`.
 */
const NEW_TAB = ' target="_blank" rel="noopener noreferrer"';
/**
 * Neither argument is escaped or encoded here: a row passes both as they must stand in the markup,
 * with `&amp;` and `%E8`.
 */
const link = (href: string, label = href) => `<a href="${href}"${NEW_TAB}>${label}</a>`;

describe("the sanitiser", () => {
  // An `href` survives only with `//` or `mailto:` at its start, which is why `docs/a.md` and
  // `https:chats` both lose theirs. `&copy=1` has no semicolon and `&notify;` is no entity, so
  // their ampersands are escaped, while `&copy;` is decoded.
  it.each([
    [
      '<div onclick="x()"><b>a</b><script>x()</script><p style="color:red" id="root">b</p></div>',
      "<div><b>a</b><p>b</p></div>",
    ],
    [
      "10<sup style='color:red'>6</sup><details open><summary>a</summary>",
      "10<sup>6</sup><details><summary>a</summary></details>",
    ],
    ['<a href="java\nscript:x()" target="_top" rel="opener">a</a>', `<a${NEW_TAB}>a</a>`],
    ['<a href="docs/a.md">a</a><a href="https:chats">b</a>', `<a${NEW_TAB}>a</a><a${NEW_TAB}>b</a>`],
    [
      '<pre class="overlay-wash language-js"><code class="fixed">a</code></pre>',
      '<pre class="language-js"><code>a</code></pre>',
    ],
    ['<img src="https://a.test/b.png" alt="<i>me</i>" onerror="x()">', "<span>&lt;i&gt;me&lt;/i&gt;</span>"],
    ['<input type="password" name="p" checked autofocus>', '<input type="checkbox" disabled checked />'],
    ["</blockquote></mx-reply><p>I approve", "<p>I approve</p>"],
    ["a?b&copy=1 &notify; &copy;&#169;", "a?b&amp;copy=1 &amp;notify; ©©"],
  ])("%s", (html, safe) => expect(sanitizeMessageHtml(html)).toBe(safe));

  it("shows a picture from the homeserver, and sends it on under its mxc address", () => {
    const html = '<img src="mxc://a.test/cat" width="20">';
    expect(sanitizeMessageHtml(html)).toMatch(/^<img src="[^"]*\/_matrix\/client\/v1\/media\/thumbnail\/a\.test\/cat/);
    // The empty `alt` isn't in the input: `picture` fills it in.
    expect(sanitizeOutgoingHtml(html)).toBe('<img src="mxc://a.test/cat" alt="" width="20" />');
  });

  it("keeps the words of what is nested too deep", () => {
    const safe = sanitizeMessageHtml(`${"<blockquote>".repeat(500)}deep`);
    expect(safe).toContain("deep");
    // Splitting gives one piece more than there are tags, so this leaves some room above the
    // nesting limit of 24.
    expect(safe.split("<blockquote>").length).toBeLessThan(30);
  });
});

// The last table writes only 600 cells, but 300 columns in 301 rows make a grid of 90,300 places.
it.each([
  ["a table of 300 rows", `<table>${`<tr>${"<td>a".repeat(8)}`.repeat(300)}`, true],
  ["thousands of elements", "<li>".repeat(4001), false],
  ["a table that is all gaps", `<table><tr>${"<td>".repeat(300)}${"<tr><td>".repeat(300)}`, false],
])("draws %s as markup, or else its text", (_, html, drawn) => {
  expect(boundedHtml(html, "a <b>")).toBe(drawn ? sanitizeMessageHtml(html) : "<pre>a &lt;b&gt;</pre>");
});

// The number is how many list items the beginning must hold: 100 is the whole list, 148 is where
// the heavy one is cut.
it.each([
  ["an answer of some length", `<p>a</p><ul>${"<li>a</li>".repeat(100)}</ul>`, 100],
  ["a heavy text", `<p>a</p><ul>${"<li>a</li>".repeat(4000)}</ul><p>end</p>`, 148],
  [
    "a table that is all gaps",
    `<table><tr>${"<td></td>".repeat(200)}</tr>${"<tr><td></td></tr>".repeat(200)}</table>`,
    0,
  ],
])("a fold holds %s, or its beginning", (_, html, items) => {
  const { html: beginning } = boundedBeginning(html, "");
  expect(beginning.split("<li>").length - 1).toBe(items);
  // Without the closing tags at its end, the beginning must be an exact prefix of the input. The
  // rows are therefore written just as the sanitiser would put them out.
  expect(html.startsWith(beginning.replace(/(?:<\/\w+>)+$/, ""))).toBe(true);
  expect(beginning.split("<tr>").length).toBeLessThan(15);
});

describe("Markdown", () => {
  it("knows in a fold where its links lead, though that stands at the end", () => {
    const { html, goesOn } = renderMarkdownBeginning(`[a][1]\n${"b\n".repeat(500)}\n[1]: https://a.test/x`);
    expect(html).toContain(`<p>${link("https://a.test/x", "a")}<br />b<br />b`);
    // All 500 lines would take at least 3500 characters, at seven for each `b<br />`.
    expect(html.length).toBeLessThan(1500);
    expect(goesOn).toBe(true);
  });

  // A bare address ends before `，`, but one spelled out as a target keeps it, encoded. In angle
  // brackets or as its own label, an address also keeps a final `_` or `~`, which a bare one would
  // lose.
  it.each([
    ["a\nb", "a<br />b"],
    ["https://a.test/?next=%2Fhome，然后", `${link("https://a.test/?next=%2Fhome")}，然后`],
    ["https://a.test/路?a&b。好", `${link("https://a.test/%E8%B7%AF?a&amp;b", "https://a.test/路?a&amp;b")}。好`],
    [
      "[x](https://a.test/，y) https://a.test/，y",
      `${link("https://a.test/%EF%BC%8Cy", "x")} ${link("https://a.test/")}，y`,
    ],
    ["<https://a.test/a_>", link("https://a.test/a_")],
    ["[https://a.test/a~](https://a.test/a~)", link("https://a.test/a~")],
  ])("%s", (text, html) => expect(renderMarkdownHtml(text).trim()).toBe(`<p>${html}</p>`));

  // The last argument is the time limit in milliseconds.
  it.each([
    ["nested quotes", `${">".repeat(20_000)} end`],
    ["a table that is all padding", `${"|a".repeat(5000)}\n${"|-".repeat(5000)}\n${"a\n".repeat(10_000)}end`],
    ["a huge line", `${"!>".repeat(30_000)}end`],
    ["a run of blanks", `# a${" ".repeat(60_000)}end`],
  ])(
    "gives the words of %s before anybody gives up",
    (_, text) => expect(renderMarkdownHtml(text)).toContain("end"),
    15_000,
  );

  it("draws inline parts in the text, and leaves link targets to Markdown", async () => {
    // React warns about `act` unless this global is set.
    vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
    const inline = {
      pattern: /https:\/\/a\.test\/(\d)/g,
      // Null declines a match, so the fourth address becomes an ordinary link.
      render: ([, id]: string[]) => (id === "4" ? null : <i>#{id}</i>),
    };
    // The entity would turn around what comes after it.
    const text = "https://a.test/1 [the &#8238;decision](https://a.test/2) <https://a.test/3> https://a.test/4";
    const container = document.createElement("div");
    const view = <MarkdownView text={text} inline={inline} />;
    await act(async () => createRoot(container).render(<MemoryRouter>{view}</MemoryRouter>));
    // The second address is a link's target and the third follows `<`, so both go back to Markdown
    // although `render` gave them parts.
    expect(container.textContent.trim()).toBe("#1 the decision https://a.test/3 https://a.test/4");
    expect([...container.querySelectorAll("a")].map(({ href }) => href.at(-1))).toEqual(["2", "3", "4"]);
  });
});
