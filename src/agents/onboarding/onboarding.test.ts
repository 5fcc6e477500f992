/*
 * Checks three pure functions with plain values: what is read from account data, how two devices'
 * onboarding content is merged, and where the spotlight stands. The merge rows go through the
 * parser first, as content from the account does.
 */
import { expect, test } from "vitest";
import { mergeOnboardingContent, parseOnboardingContent } from "./onboardingContent.ts";
import { placeSpotlight } from "./placeSpotlight.ts";

// Every value but one has the wrong type or name: "yes" is no boolean, 1 is not true, "9" is no
// number and constructor is not in the list of tips.
test("of what the account says only the known counts", () => {
  const raw = { newcomer: "yes", tour: "begun", tips: { name: true, copy: 1, constructor: true }, round: "9" };
  expect(parseOnboardingContent(raw)).toEqual({ tips: { name: true } });
  expect(parseOnboardingContent([raw])).toEqual({ tips: {} });
});

// A missing round counts as 0, so in the second row 5 beats 0 and that side is taken whole. With
// equal rounds the fields are united.
test.each([
  [
    "two devices know more than one",
    { newcomer: true, tips: { name: true } },
    { tour: "done", tips: { copy: true } },
    { newcomer: true, tour: "done", tips: { name: true, copy: true } },
  ],
  [
    "a restart outranks all that came before it",
    { newcomer: false, tour: "done", tips: { name: true } },
    { newcomer: true, tips: {}, round: 5 },
    { newcomer: true, tips: {}, round: 5 },
  ],
  [
    "what came after the restart counts again",
    { newcomer: true, tips: {}, round: 5 },
    { tour: "done", tips: { number: true }, round: 5 },
    { newcomer: true, tour: "done", tips: { number: true }, round: 5 },
  ],
])("%s", (_name, a, b, merged) => {
  expect(mergeOnboardingContent(parseOnboardingContent(a), parseOnboardingContent(b))).toEqual(merged);
  // Swapping the sides must change nothing. That holds because no row gives both sides a different
  // newcomer within one round, where the first argument would win.
  expect(mergeOnboardingContent(parseOnboardingContent(b), parseOnboardingContent(a))).toEqual(merged);
});

const WIDE = { width: 1280, height: 800 };
const PHONE = { width: 390, height: 844 };

// For the rail tab the centre is 10 + 18 = 28, so the bubble stops at the margin of 16 and the
// arrow at its least, 18. On the phone the frame's bottom is cut from 848 to 838, which leaves a
// height of 52.
test.each([
  [
    "a tab of the rail",
    { top: 120, left: 10, width: 36, height: 36 },
    WIDE,
    false,
    {
      frame: { top: 116, left: 6, width: 44, height: 44 },
      bubble: { left: 16, width: 340, top: 172 },
      arrowLeft: 18,
    },
  ],
  [
    "a tab at the foot of a phone",
    { top: 790, left: 97.5, width: 97.5, height: 54 },
    PHONE,
    false,
    {
      frame: { top: 786, left: 93.5, width: 105.5, height: 52 },
      bubble: { left: 16, width: 340, bottom: 70 },
      arrowLeft: 123.25,
    },
  ],
  [
    "a field with room above it",
    { top: 200, left: 400, width: 400, height: 48 },
    WIDE,
    true,
    {
      frame: { top: 196, left: 396, width: 408, height: 56 },
      bubble: { left: 430, width: 340, bottom: 616 },
      arrowLeft: 163,
    },
  ],
  ["nothing", undefined, PHONE, true, { bubble: { left: 25, width: 340, bottom: 96 } }],
])("the spotlight on %s", (_name, target, screen, preferAbove, place) => {
  expect(placeSpotlight(target, screen, preferAbove)).toEqual(place);
});
