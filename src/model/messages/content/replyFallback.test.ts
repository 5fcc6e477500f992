/*
 * Checks that the quote which a reply carries for older clients is taken out of its plain body,
 * its formatted body and its one-line preview, while quotes that the writer typed stay.
 */
import { expect, it } from "vitest";
import { getMessagePreviewText } from "./getMessagePreviewText.ts";
import { bodyWithoutFallback, stripReplyHtml } from "./replyFallback.ts";

const REPLY = { "m.in_reply_to": { event_id: "$a" } };
const IN_THREAD = { ...REPLY, rel_type: "m.thread" };

// A quote goes only if the relation names a message and the first line names a user. In the fifth
// row it ends at the blank line, so ">100 came" stays.
it.each([
  ["> <@b:a.test> Lunch?\n> Soon\n\nYes", REPLY, "Yes"],
  ["> <@b:a.test> only\n> a quote", REPLY, "> <@b:a.test> only\n> a quote"],
  ["> <@b:a.test> Code?\n\n  if x:\n    y", REPLY, "  if x:\n    y"],
  [">100 came\nA surprise", REPLY, ">100 came\nA surprise"],
  ["> @b:a.test: Lunch?\n\n>100 came\nYes", REPLY, ">100 came\nYes"],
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
  // Without the closing tag the end of the quote is unknown, so the whole text stays.
  expect(stripReplyHtml("<mx-reply>never closed")).toBe("<mx-reply>never closed");
});
