/*
 * Drives the text model directly, without React or a text area. Changes go in as the whole new
 * text plus a caret, and the checks read back the text, the mention positions and the selection.
 */
import { expect, test } from "vitest";
import { ALL_MENTION } from "../mentions/mentionCandidates.ts";
import { createWriting, type Writing } from "./writing.ts";

const ANN = { userId: "@ann:server", displayName: "Ann" };
const BOB = { userId: "@bob:server", displayName: "Bob" };

/** The bar is where the caret stands afterwards. */
const type = (writing: Writing, text: string) => writing.type(text.replace("|", ""), text.indexOf("|"));

const hiAnn = () => createWriting({ text: "hi @Ann ok", mentions: [{ ...ANN, position: 3 }] });

test.each([
  ["before it", "oh |hi @Ann ok", [6]],
  ["right before it, the same sign", "hi @|@Ann ok", [4]],
  ["right behind it, the same letter", "hi @Annn| ok", [3]],
  ["inside it", "hi @A|n ok", []],
  ["a deletion before it", "|@Ann ok", [0]],
])("a mention follows a change %s", (_, text, positions) => {
  const writing = hiAnn();
  type(writing, text);
  expect(writing.shown().mentions.map(({ position }) => position)).toEqual(positions);
});

test("a pick replaces what was typed behind the at sign, and only a person becomes a mention", () => {
  const writing = createWriting();
  type(writing, "hi @an|!");
  writing.pick(ANN);
  expect(writing.store.getState()).toMatchObject({ query: undefined, selection: { start: 8, end: 8 } });
  type(writing, "@|hi @Ann !");
  writing.pick(ALL_MENTION);
  expect(writing.shown()).toEqual({ text: "@all hi @Ann !", mentions: [{ ...ANN, position: 8 }] });
});

test("a reply's mention gives way to the next one and goes with the reply, unless the user has changed it", () => {
  const writing = hiAnn();
  const before = writing.shown();
  writing.replyTo(ANN);
  writing.replyTo(BOB);
  expect(writing.shown().text).toBe("@Bob hi @Ann ok");
  writing.replyTo(undefined);
  expect(writing.shown()).toEqual(before);

  writing.replyTo(BOB);
  // Which person is answered isn't part of the draft, so a new writing has to be told, or it
  // couldn't take the mention out again.
  const afterReload = createWriting(writing.shown(), BOB.userId);
  afterReload.replyTo(undefined);
  expect(afterReload.shown()).toEqual(before);

  writing.replyTo(BOB);
  type(writing, "@Bob,| hi @Ann ok");
  writing.replyTo(undefined);
  expect(writing.shown().text).toBe("@Bob, hi @Ann ok");
});

test.each([
  ["  ", "shared"],
  ["mine", "mine\nshared"],
])("a text from outside joins %j", (text, joined) => {
  const writing = createWriting({ text, mentions: [] });
  writing.append("shared");
  expect(writing.shown().text).toBe(joined);
});
