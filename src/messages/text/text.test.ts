import { expect, it } from "vitest";
import { findEventRefs } from "./eventRefs.ts";
import { isEmojiOnly } from "./isEmojiOnly.ts";
import { plainTextParts } from "./plainTextParts.ts";

const MEMBERS = [
  { userId: "@ann:a.test", name: "Ann" },
  { userId: "@lee.a:a.test", name: "Ann Lee" },
  { userId: "@li:a.test", name: "李雷" },
];

const FULL = `$${"a".repeat(43)}`;

it.each([
  [`($abcdefgh) "${FULL}" $abcdefgh`, ["$abcdefgh", `${FULL} in full`]],
  [`$abcdefg ${FULL}a x$abcdefgh $$abcdefgh $abcdefgh:a.test $2026-12-26`, []],
  ["$aaaaaaaa $ownownown $cccccccc $dddddddd", ["$aaaaaaaa", "$cccccccc"]],
])("finds the references in %s", (text, found) => {
  expect(findEventRefs(text, "$ownownown").map(({ id, full }) => (full ? `${id} in full` : id))).toEqual(found);
});

it("cuts a plain text: an address holds no mention, and every place of a reference is a chip", () => {
  const reference = { id: "$abcdefgh", full: false };
  expect(plainTextParts("https://a.test/@ann @ann $abcdefghi $abcdefgh $abcdefgh", MEMBERS, [reference])).toEqual([
    { kind: "link", url: "https://a.test/@ann" },
    " ",
    { kind: "mention", userId: "@ann:a.test", label: "@Ann" },
    " $abcdefghi ",
    { kind: "chip", reference },
    " ",
    { kind: "chip", reference },
  ]);
});

it("trusts the sender on who is mentioned", () => {
  const mentions = [{ start: 0, end: 4, userId: "@lee.a:a.test" }];
  expect(plainTextParts("@Ann https://a.test", MEMBERS, [], mentions)).toEqual([
    { kind: "mention", userId: "@lee.a:a.test", label: "@Ann" },
    " ",
    { kind: "link", url: "https://a.test" },
  ]);
});

it("knows a text of emoji", () => {
  expect(["👍 👍", "👍 ok", " "].map(isEmojiOnly)).toEqual([true, false, false]);
});
