/** The pages of the settings. A page joins here, in the page switch, and with its row on the settings home. */
const SETTINGS_PAGES = [
  "profile",
  "notifications",
  "chat-history",
  "devices",
  "input",
  "language",
  "developer",
  "blocked",
  "delete-account",
] as const;

export type SettingsPageId = (typeof SETTINGS_PAGES)[number];

/** Reached from the profile, to which their Back leads. */
export const PROFILE_SUBPAGES: readonly SettingsPageId[] = ["blocked", "delete-account"];

export interface SettingsPageProps {
  onBack?: () => void;
  onClose?: () => void;
  onOpen?: (page: SettingsPageId) => void;
}

export function isSettingsPage(page: string | undefined): page is SettingsPageId {
  return SETTINGS_PAGES.some((known) => known === page);
}

export const settingsPath = (page: SettingsPageId): string => `/settings/${page}`;
