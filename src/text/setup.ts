/*
 * The very first import of the page's main module: several modules translate texts while they load.
 */
import i18next, { type Resource } from "i18next";
import { initReactI18next } from "react-i18next";
import { englishTexts } from "./catalogue.ts";
import { type Language, resolveAppLanguage } from "./language.ts";
import { watchRequiredFields } from "./requiredFields.ts";

export const APP_LANGUAGE: Language = resolveAppLanguage();

/** For formatting dates and times: no locale means the browser's own. */
export const APP_LOCALE: string | undefined = APP_LANGUAGE === "zh" ? "zh-CN" : undefined;

const resources: Resource = { en: { translation: englishTexts } };
if (APP_LANGUAGE === "zh") resources.zh = { translation: (await import("./chinese.ts")).chineseTexts };

void i18next.use(initReactI18next).init({
  resources,
  lng: APP_LANGUAGE,
  fallbackLng: "en",
  // Texts reach the page as text, never as markup.
  interpolation: { escapeValue: false },
  returnNull: false,
  initAsync: false,
});

if (typeof document !== "undefined") {
  document.documentElement.lang = APP_LANGUAGE === "zh" ? "zh-CN" : "en";
  watchRequiredFields(document, i18next.t("common.fillThisField"));
}
