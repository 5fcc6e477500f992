/*
 * Pins down which Markdown readDetails takes for one whole block of code, and which it doesn't.
 */
import { expect, test } from "vitest";
import { readDetails } from "./readDetails.ts";

test.each([
  ["```sh\nls\n```", "ls"],
  ["```\nls\n```\n", "ls"],
  ["```rm -rf /srv/data\nls\n```", undefined],
  ["```\nls\n```\nand\n```\nrm\n```", undefined],
])("%j is one block of code: %j", (markdown, code) => expect(readDetails(markdown).code).toBe(code));
