export type Language = "en" | "zh";
export type LanguageChoice = "auto" | Language;

export const LANGUAGE_KEY = "wyndlark.language";

/** Each language is named in its own script, whatever the app speaks. */
export const LANGUAGE_NAMES: Record<Language, string> = { en: "English", zh: "简体中文" };

export function getLanguageChoice(): LanguageChoice {
  try {
    const stored = localStorage.getItem(LANGUAGE_KEY);
    return stored === "en" || stored === "zh" ? stored : "auto";
  } catch {
    return "auto";
  }
}

function browserLanguages(): readonly string[] {
  if (typeof navigator === "undefined") return [];
  if (navigator.languages?.length) return navigator.languages;
  return navigator.language ? [navigator.language] : [];
}

/** The first of the user's preferred languages that the app speaks. */
export function detectBrowserLanguage(tags: readonly string[] = browserLanguages()): Language {
  for (const tag of tags) {
    const primary = tag.toLowerCase().split(/[-_]/, 1)[0];
    if (primary === "zh" || primary === "en") return primary;
  }
  return "en";
}

export function resolveAppLanguage(): Language {
  const choice = getLanguageChoice();
  return choice === "auto" ? detectBrowserLanguage() : choice;
}

/** Texts are translated while modules load, so a new language takes a new page. */
export function setLanguageChoice(choice: LanguageChoice): void {
  try {
    if (choice === "auto") localStorage.removeItem(LANGUAGE_KEY);
    else localStorage.setItem(LANGUAGE_KEY, choice);
  } catch {
    return;
  }
  location.reload();
}
