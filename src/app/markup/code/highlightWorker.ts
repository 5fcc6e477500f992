/* Colours code apart from the page: for some texts the highlighter needs minutes, and only a worker can be ended. */
import "./quietHighlighter.ts";
import Prism from "prismjs";
import "prismjs/components/prism-markup-templating.js";
import "prismjs/components/prism-bash.js";
import "prismjs/components/prism-c.js";
import "prismjs/components/prism-cpp.js";
import "prismjs/components/prism-csharp.js";
import "prismjs/components/prism-css-extras.js";
import "prismjs/components/prism-diff.js";
import "prismjs/components/prism-docker.js";
import "prismjs/components/prism-go.js";
import "prismjs/components/prism-graphql.js";
import "prismjs/components/prism-ini.js";
import "prismjs/components/prism-java.js";
import "prismjs/components/prism-json.js";
import "prismjs/components/prism-jsx.js";
import "prismjs/components/prism-kotlin.js";
import "prismjs/components/prism-lua.js";
import "prismjs/components/prism-makefile.js";
import "prismjs/components/prism-markdown.js";
import "prismjs/components/prism-php.js";
import "prismjs/components/prism-powershell.js";
import "prismjs/components/prism-python.js";
import "prismjs/components/prism-r.js";
import "prismjs/components/prism-ruby.js";
import "prismjs/components/prism-rust.js";
import "prismjs/components/prism-scss.js";
import "prismjs/components/prism-sql.js";
import "prismjs/components/prism-swift.js";
import "prismjs/components/prism-toml.js";
import "prismjs/components/prism-typescript.js";
import "prismjs/components/prism-tsx.js";
import "prismjs/components/prism-yaml.js";

/**
 * A request carries no number of its own, and neither does the answer, so nothing in an answer
 * tells which request it belongs to.
 */
export interface HighlightRequest {
  code: string;
  /**
   * Looked up by exact case. highlightCode lowers it first, so `TypeScript` arrives here as
   * `typescript`.
   */
  language: string;
}

// Only own keys count: `__proto__` would otherwise find an inherited object and pass the later
// test for one.
addEventListener("message", ({ data: { code, language } }: MessageEvent<HighlightRequest>) => {
  // The table also holds a few functions, which are no languages.
  const grammar = Object.hasOwn(Prism.languages, language) ? Prism.languages[language] : undefined;
  // `extend` is an own key but a function, so it gets null like an unknown name. Prism escapes the
  // code's own `<` and `&`, which colourCodeBlocks relies on when it sets the result as innerHTML.
  postMessage(typeof grammar === "object" ? Prism.highlight(code, grammar, language) : null);
});
// Reached only when every import has run and the listener stands, so keep it last. Code that reads
// `ready` can come back as the same string: only its place as the first message tells this one
// apart.
postMessage("ready");
