/*
 * Compares only the text of the rendered name, with the tags stripped.
 */
import { renderToStaticMarkup } from "react-dom/server";
import { expect, it } from "vitest";
import { FileName } from "./FileName.tsx";

// The last 16 UTF-16 units of the emoji name are four emoji of two units each and the eight of "
// v2.docx".
it.each([
  ["Report v2.docx", "Report v2.docx"],
  [`Report ${"on the harbour ".repeat(9)}v2.docx`, "Report on the harbour on the harbour on … the harbour v2.docx"],
  [`Report ${"👍".repeat(9000)} v2.docx`, `Report ${"👍".repeat(5)}…${"👍".repeat(4)} v2.docx`],
])("what a file is shows at the end of its name: %s", (name, shown) => {
  expect(renderToStaticMarkup(<FileName name={name} />).replace(/<[^>]*>/g, "")).toBe(shown);
});
