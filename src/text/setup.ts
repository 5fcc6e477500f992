/*
 * The very first import of the page's main module: several modules translate texts while they load.
 */
import i18next from "i18next";
import { initReactI18next } from "react-i18next";
import { englishTexts } from "./catalogue.ts";
import { type Language, resolveAppLanguage } from "./language.ts";
import { watchRequiredFields } from "./requiredFields.ts";

export const APP_LANGUAGE: Language = resolveAppLanguage();

/** For formatting dates and times: no locale means the browser's own. */
export const APP_LOCALE: string | undefined = APP_LANGUAGE === "zh" ? "zh-CN" : undefined;

void i18next.use(initReactI18next).init({
  resources: { en: { translation: englishTexts } },
  lng: APP_LANGUAGE,
  fallbackLng: "en",
  // Texts reach the page as text, never as markup.
  interpolation: { escapeValue: false },
  returnNull: false,
  initAsync: false,
});

if (typeof document !== "undefined") {
  document.documentElement.lang = APP_LANGUAGE === "zh" ? "zh-CN" : "en";
  watchRequiredFields(document, () => i18next.t("common.fillThisField"));
}

/** Comes before anything is drawn, and before the scripts that load later: many translate texts while they load. */
export async function loadChinese(): Promise<void> {
  const { chineseTexts } = await import("./chinese.ts");
  i18next.addResourceBundle("zh", "translation", chineseTexts);
}
