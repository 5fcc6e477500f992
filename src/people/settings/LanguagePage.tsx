/*
 * Lists the languages of the app, with the device's own language as the first choice, and stores
 * the one that is picked. The row in use carries a check mark, and the automatic row also names
 * the language it would lead to.
 */
import { Check } from "lucide-react";
import type { SettingsPageProps } from "../../app/links/settingsPages.ts";
import { PanelHeader } from "../../app/ui/settings/PanelHeader.tsx";
import { CardGroup, SettingsFootnote, SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import {
  detectBrowserLanguage,
  getLanguageChoice,
  LANGUAGE_NAMES,
  type LanguageChoice,
  setLanguageChoice,
} from "../../text/language.ts";
import { translate } from "../../text/translate.ts";

/**
 * The two languages take their names from LANGUAGE_NAMES and not from translate(), so these don't
 * pass through the text catalogue. Only the automatic choice has a translated label.
 */
const CHOICES: { choice: LanguageChoice; label: string }[] = [
  { choice: "auto", label: translate("settings.language.auto") },
  { choice: "en", label: LANGUAGE_NAMES.en },
  { choice: "zh", label: LANGUAGE_NAMES.zh },
];

/**
 * A click on the row already in use does nothing, so setLanguageChoice() runs only for a real
 * change.
 */
export function LanguagePage({ onBack, onClose }: SettingsPageProps) {
  const current = getLanguageChoice();
  // What the automatic choice would give on this device, whatever is chosen now. With "zh"
  // detected, the hint under the first row holds LANGUAGE_NAMES.zh even while English is in use.
  const device = LANGUAGE_NAMES[detectBrowserLanguage()];
  return (
    <>
      <PanelHeader title={translate("settings.language.title")} onBack={onBack} onClose={onClose} />
      <div className="page">
        <CardGroup>
          {CHOICES.map(({ choice, label }) => (
            <SettingsRow
              key={choice}
              label={label}
              sub={choice === "auto" ? translate("settings.language.autoHint", { language: device }) : undefined}
              selected={choice === current}
              chevron={false}
              trailing={choice === current ? <Check className="icon" aria-hidden /> : undefined}
              onClick={() => choice !== current && setLanguageChoice(choice)}
              testId={`language-${choice}`}
            />
          ))}
        </CardGroup>
        <SettingsFootnote>{translate("settings.language.note")}</SettingsFootnote>
      </div>
    </>
  );
}
