/*
 * Compares the English and Chinese catalogues where the types can't: key order, placeholders,
 * tags, blank texts and plural forms. Both are first flattened to pairs of dotted key and text,
 * which the tests then walk.
 */
import { expect, test } from "vitest";
import { englishTexts } from "./catalogue.ts";
import { chineseTexts } from "./chinese.ts";

type Texts = { [key: string]: string | Texts };

/**
 * Goes down recursively, handing the path along: { a: { b: "x" } } gives [["a.b", "x"]].
 */
function flatten(texts: Texts, prefix = ""): [string, string][] {
  return Object.entries(texts).flatMap(([key, text]) =>
    typeof text === "string" ? [[prefix + key, text] as [string, string]] : flatten(text, `${prefix}${key}.`),
  );
}

/**
 * Sorted, since a translation may put its placeholders in another order; repeated ones still
 * count.
 */
const slots = (text: string) => (text.match(/\{\{\w+\}\}|<\/?\w+\/?>/g) ?? []).toSorted();

const english = flatten(englishTexts);
const chinese = flatten(chineseTexts);

test("both languages hold the same keys, in the same order", () => {
  expect(chinese.map(([key]) => key)).toEqual(english.map(([key]) => key));
});

test("a translation fills the same placeholders and tags", () => {
  // Pairs the texts by position, so this result means something only while the key order test
  // passes.
  const differing = english.filter(([, text], at) => slots(text).join() !== slots(chinese[at]?.[1] ?? "").join());
  // The Chinese name of the notes-to-self chat carries the user's name; one English singular needs no number.
  expect(differing.map(([key]) => key)).toEqual(["widgets.system.pinned_one", "shared.notesToSelf"]);
});

test("every text is written, and Chinese needs no singular", () => {
  const byKey = new Map(chinese);
  for (const [key, text] of [...english, ...chinese]) expect(text.trim(), key).not.toBe("");
  for (const [key, text] of [...english, ...chinese]) expect(text, key).not.toContain("\n ");
  for (const [key, text] of chinese) {
    // Both forms must be equal, so that the text reads the same whichever one is picked.
    if (key.endsWith("_one")) expect(text, key).toBe(byKey.get(key.replace(/_one$/, "_other")));
  }
});
