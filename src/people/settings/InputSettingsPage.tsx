/*
 * Lets the user choose whether Enter sends a message or starts a new line. The choice is read from
 * and written to the Enter key store directly, so it holds at once and there is no save step. The
 * footnote follows the choice and names the key for the other action.
 */
import type { SettingsPageProps } from "../../app/links/settingsPages.ts";
import { PanelHeader } from "../../app/ui/settings/PanelHeader.tsx";
import { CardGroup, SettingsFootnote, SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import { type EnterKeyMode, useEnterKeyStore } from "../../media/composer/enterKey.ts";
import { translate } from "../../text/translate.ts";

/**
 * The labels are translated once, when the module loads, and their order here is the order of the
 * buttons.
 */
const MODES: { mode: EnterKeyMode; label: string }[] = [
  { mode: "send", label: translate("settings.input.send") },
  { mode: "newline", label: translate("settings.input.newLine") },
];

/**
 * A platform such as "MacIntel" gives "⌘ Enter", while "Win32" gives "Ctrl+Enter".
 */
const sendShortcutLabel = () => (navigator.platform.includes("Mac") ? "⌘ Enter" : "Ctrl+Enter");

export function InputSettingsPage({ onBack, onClose }: SettingsPageProps) {
  const { mode: chosen, setMode } = useEnterKeyStore();
  // Used twice, as the visible label of the row and as the spoken name of the radio group.
  const question = translate("settings.input.pressEnterTo");
  const choices = (
    <span className="segments" role="radiogroup" aria-label={question}>
      {MODES.map(({ mode, label }) => (
        <button key={mode} type="button" role="radio" aria-checked={mode === chosen} onClick={() => setMode(mode)}>
          {label}
        </button>
      ))}
    </span>
  );
  return (
    <>
      <PanelHeader title={translate("settings.input.title")} onBack={onBack} onClose={onClose} />
      <div className="page">
        <CardGroup>
          <SettingsRow label={question} trailing={choices} />
        </CardGroup>
        <SettingsFootnote>
          {chosen === "send"
            ? translate("settings.input.shiftEnterHint")
            : translate("settings.input.shortcutSends", { shortcut: sendShortcutLabel() })}
        </SettingsFootnote>
      </div>
    </>
  );
}
