import { expect, test } from "vitest";
import { chineseTexts, englishTexts } from "./catalogue.ts";

type Texts = { [key: string]: string | Texts };

function flatten(texts: Texts, prefix = ""): [string, string][] {
  return Object.entries(texts).flatMap(([key, text]) =>
    typeof text === "string" ? [[prefix + key, text] as [string, string]] : flatten(text, `${prefix}${key}.`),
  );
}

const slots = (text: string) => (text.match(/\{\{\w+\}\}|<\/?\w+\/?>/g) ?? []).toSorted();

const english = flatten(englishTexts);
const chinese = flatten(chineseTexts);

test("the catalogue holds all its keys, in the same order in both languages", () => {
  const counts = Object.fromEntries(
    Object.entries(englishTexts).map(([group, texts]) => [group, flatten(texts).length]),
  );
  expect(counts).toEqual({
    common: 3,
    agents: 181,
    auth: 252,
    chats: 335,
    widgets: 455,
    settings: 297,
    contacts: 75,
    shared: 95,
    app: 53,
    goals: 98,
    invitations: 21,
    safety: 9,
    share: 16,
  });
  expect(chinese.map(([key]) => key)).toEqual(english.map(([key]) => key));
});

test("a translation fills the same placeholders and tags", () => {
  const differing = english.filter(([, text], at) => slots(text).join() !== slots(chinese[at]?.[1] ?? "").join());
  // The Chinese name of the notes-to-self chat carries the user's name; one English singular needs no number.
  expect(differing.map(([key]) => key)).toEqual(["widgets.system.pinned_one", "shared.notesToSelf"]);
});

test("every text is written, and Chinese needs no singular", () => {
  const byKey = new Map(chinese);
  for (const [key, text] of [...english, ...chinese]) expect(text.trim(), key).not.toBe("");
  for (const [key, text] of chinese) {
    if (key.endsWith("_one")) expect(text, key).toBe(byKey.get(key.replace(/_one$/, "_other")));
  }
});
