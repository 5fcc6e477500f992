/*
 * Covers how the app picks and stores its language, and how texts are filled: plurals, raw values,
 * lists of names and the slot for an element. The expected texts are English, so these tests rely
 * on the app's language resolving to English.
 */
import { afterEach, expect, test, vi } from "vitest";
import { detectBrowserLanguage, LANGUAGE_KEY, resolveAppLanguage, setLanguageChoice } from "./language.ts";
import { formatNameList } from "./nameList.ts";
import { fillTextSlot, TEXT_SLOT_MARK } from "./textSlot.ts";
import { translate } from "./translate.ts";

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  localStorage.clear();
});

// Unsupported languages are skipped, and only the part before the first hyphen or underscore
// counts: "zh_Hant_TW" is read as "zh".
test.each([
  [["fr-FR", "zh-TW", "en-US"], "zh"],
  [["de-DE"], "en"],
  [["zh_Hant_TW"], "zh"],
  [["en-GB", "zh-CN"], "en"],
  [[], "en"],
])("of the preferred languages %j the app speaks %s", (tags, language) => {
  expect(detectBrowserLanguage(tags)).toBe(language);
});

test("a stored language wins over the browser's, anything else stored doesn't count", () => {
  localStorage.setItem(LANGUAGE_KEY, "zh");
  expect(resolveAppLanguage()).toBe("zh");
  // An unknown value counts as "auto", so the browser's languages decide.
  localStorage.setItem(LANGUAGE_KEY, "fr");
  expect(resolveAppLanguage()).toBe("en");
});

test("the page stays as it is when the choice can't be stored", () => {
  const reload = vi.spyOn(location, "reload").mockImplementation(() => undefined);
  vi.stubGlobal("localStorage", {
    setItem: () => {
      throw new Error("full");
    },
  });
  // The failed write returns before the reload, which would only bring back the old language.
  setLanguageChoice("zh");
  expect(reload).not.toHaveBeenCalled();
});

test.each([
  [0, "0 replies"],
  [1, "1 reply"],
  [1.5, "1.5 replies"],
  [1234, "1234 replies"],
])("%d takes the right plural, in plain digits", (count, text) => {
  expect(translate("widgets.thread.replies", { count })).toBe(text);
});

test("values are put in as they are", () => {
  // Holds markup, a nested lookup and a placeholder, each of which must come out as plain text.
  const by = "<b>$t(common.tryAgain)</b> & {{count}}";
  expect(translate("widgets.system.pinned", { by, count: 1 })).toBe(`${by} pinned a message`);
});

// Duplicates go before counting, and "You" moves to the front. Of four names the first two are
// shown, leaving 4 - 2 = 2 others.
test.each([
  [["Ann"], "Ann"],
  [["Ann", "You", "Ann"], "You and Ann"],
  [["Ann", "Bo", "You"], "You, Ann and Bo"],
  [["Ann", "Bo", "Cy", "You"], "You, Ann and 2 others"],
])("the people %j read %s", (names, text) => {
  expect(formatNameList(names)).toBe(text);
});

test("an element takes its place in a text, or stands at its end", () => {
  expect(fillTextSlot(`by ${TEXT_SLOT_MARK} today`, 1)).toEqual(["by ", 1, " today"]);
  // Without a mark the whole text comes before the element, and the part after it is empty.
  expect(fillTextSlot("by nobody", 1)).toEqual(["by nobody", 1, ""]);
});
