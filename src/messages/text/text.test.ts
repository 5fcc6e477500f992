import { expect, it } from "vitest";
import { breakEndlessWords } from "../../app/markup/breakEndlessWords.ts";
import { findEventRefs } from "./eventRefs.ts";
import { isEmojiOnly } from "./isEmojiOnly.ts";
import { getMessagePreviewText } from "../../model/messages/content/getMessagePreviewText.ts";
import { findMentions } from "../../model/messages/mentions/mentions.ts";
import { plainTextParts } from "./plainTextParts.ts";
import { bodyWithoutFallback, stripReplyHtml } from "../../model/messages/content/replyFallback.ts";
import { findUrls } from "../../app/markup/urls.ts";

it.each([
  ["(see https://a.test/x).", ["https://a.test/x"]],
  ["https://a.test/A_(b)!", ["https://a.test/A_(b)"]],
  ["[https://a.test/x[1].)]", ["https://a.test/x[1]"]],
  ["看https://a.test/x，和http://b.test。", ["https://a.test/x", "http://b.test"]],
  ["https://... HTTPS://a.test a.test", []],
])("finds the addresses in %s", (text, urls) => expect(findUrls(text).map(({ url }) => url)).toEqual(urls));

const MEMBERS = [
  { userId: "@ann:a.test", name: "Ann" },
  { userId: "@lee.a:a.test", name: "Ann Lee" },
  { userId: "@li:a.test", name: "李雷" },
];

it.each([
  ["@ann lee, @Ann hi", ["@ann lee → @Ann Lee", "@Ann → @Ann"]],
  ["@Ann.x @Anna ann@ann.test", []],
  ["ask @lee.a.", ["@lee.a → @Ann Lee"]],
  ["@li:a.test. @cy:b.test:8448", ["@li:a.test → @李雷", "@cy:b.test:8448 → @cy:b.test:8448"]],
  ["好，@李雷，看", ["@李雷 → @李雷"]],
  ["@ann:...", ["@ann → @Ann"]],
])("finds the mentions in %s", (text, found) => {
  const mentions = findMentions(text, MEMBERS);
  expect(mentions.map(({ start, end, label }) => `${text.slice(start, end)} → ${label}`)).toEqual(found);
});

const FULL = `$${"a".repeat(43)}`;

it.each([
  [`($abcdefgh) "${FULL}" $abcdefgh`, ["$abcdefgh", `${FULL} in full`]],
  [`$abcdefg ${FULL}a x$abcdefgh $$abcdefgh $abcdefgh:a.test $2026-12-26`, []],
  ["$aaaaaaaa $ownownown $cccccccc $dddddddd", ["$aaaaaaaa", "$cccccccc"]],
])("finds the references in %s", (text, found) => {
  expect(findEventRefs(text, "$ownownown").map(({ id, full }) => (full ? `${id} in full` : id))).toEqual(found);
});

it("cuts a plain text: an address holds no mention, and a reference is a chip once", () => {
  const reference = { id: "$abcdefgh", full: false };
  expect(plainTextParts("https://a.test/@ann @ann $abcdefghi $abcdefgh $abcdefgh", MEMBERS, [reference])).toEqual([
    { kind: "link", url: "https://a.test/@ann" },
    " ",
    { kind: "mention", userId: "@ann:a.test", label: "@Ann" },
    " $abcdefghi ",
    { kind: "chip", reference },
    " $abcdefgh",
  ]);
});

it.each([
  ["joined letters", "ب".repeat(3500), 3],
  ["words of them", "باب ".repeat(1000), 0],
  ["a key or an address", `ب ${"a".repeat(3500)}`, 0],
])("breaks up only an endless word: %s", (_, text, breaks) => {
  expect(breakEndlessWords(text).split("\u200B")).toHaveLength(breaks + 1);
});

const REPLY = { "m.in_reply_to": { event_id: "$a" } };
const IN_THREAD = { ...REPLY, rel_type: "m.thread" };

it.each([
  ["> <@b:a.test> Lunch?\n> Soon\n\nYes", REPLY, "Yes"],
  ["> only\n> a quote", REPLY, "> only\n> a quote"],
  ["> point 2\nagreed", undefined, "> point 2\nagreed"],
  ["> point 2\nagreed", IN_THREAD, "> point 2\nagreed"],
  ["> <@b:a.test> Lunch?\n\nYes", IN_THREAD, "Yes"],
  ["> @b:a.test: Lunch?\n\nYes", IN_THREAD, "Yes"],
])("reads %j with the relation %j", (body, relation, shown) => {
  expect(bodyWithoutFallback({ body, "m.relates_to": relation })).toBe(shown);
});

it("shows a reply in one line without its quote", () => {
  const reply = { body: "> <@b:a.test> Lunch?\n\n**Yes**", "m.relates_to": { "m.in_reply_to": { event_id: "$1" } } };
  expect(getMessagePreviewText(reply)).toBe("Yes");
});

it("takes the quote out of a formatted reply", () => {
  expect(stripReplyHtml("<mx-reply>a\nb</mx-reply> Yes")).toBe("Yes");
  expect(stripReplyHtml("<mx-reply>never closed")).toBe("<mx-reply>never closed");
});

it("knows a text of emoji", () => {
  expect(["👍 👍", "👍 ok", " "].map(isEmojiOnly)).toEqual([true, false, false]);
});
