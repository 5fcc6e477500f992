/*
 * Runs the same three messages through the text and the HTML variant.
 */
import { expect, test } from "vitest";
import { withoutTopicTitle, withoutTopicTitleHtml } from "./withoutTopicTitle.ts";

/**
 * The ampersand makes the title differ between text and HTML, so a comparison without escaping
 * would fail.
 */
const content = { "com.wyndlark.topic": { title: "Ropes & sails" } };

// In the last row the title is only the start of a longer word, and nothing may be cut.
test.each([
  ["Ropes & sails\n\nWho knots?", "Ropes &amp; sails<br><br><b>Who</b> knots?", "Who knots?", "<b>Who</b> knots?"],
  ["Ropes & sails", "Ropes &amp; sails", "", ""],
  ["Ropes & sailsmen", "Ropes &amp; sailsmen", "Ropes & sailsmen", "Ropes &amp; sailsmen"],
])("the card shows its title once: %s", (text, html, restOfText, restOfHtml) => {
  expect(withoutTopicTitle(text, content)).toBe(restOfText);
  expect(withoutTopicTitleHtml(html, content)).toBe(restOfHtml);
});
