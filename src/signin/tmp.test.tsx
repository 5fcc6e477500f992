/*
 * Renders one sign-up text with values that hold markup, an entity and placeholder syntax, and
 * writes the HTML to a file.
 */
import { renderToString } from "react-dom/server";
import { writeFileSync } from "node:fs";
import { test } from "vitest";
import { RichText } from "../text/RichText.tsx";
test("x", () => { writeFileSync("/tmp/signin/rt.txt", ["a<b>x</b>&amp;'@e.org", "a<i>x@e.org", "a{{way}}$t(auth.cancel)@e.org"].map((email) => renderToString(<RichText textKey="auth.register.sentLine" tags={{ b: <b /> }} values={{ email }} escapeValues />)).join("\n")); });
