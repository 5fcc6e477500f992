/** The pages of the settings. A page joins here together with its row on the settings home. */
export const SETTINGS_PAGES = ["language"] as const;

export type SettingsPageId = (typeof SETTINGS_PAGES)[number];

export function isSettingsPage(page: string | undefined): page is SettingsPageId {
  return SETTINGS_PAGES.some((known) => known === page);
}
