import { Check } from "lucide-react";
import { SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import { ToggleSwitch } from "../../app/ui/settings/ToggleSwitch.tsx";
import { translate } from "../../text/translate.ts";

/** Something that holds. */
export function CheckRow({ label }: { label: string }) {
  return (
    <div className="settings-row">
      <Check className="icon text-success" aria-hidden />
      <span className="words">{label}</span>
    </div>
  );
}

/** Whether this device keeps the key, so that the password alone opens the history here. */
export function RememberKeyRow(toggle: { checked: boolean; onChange(checked: boolean): void; testId: string }) {
  const label = translate("settings.chatHistory.remember");
  return (
    <SettingsRow
      label={label}
      sub={translate("settings.chatHistory.rememberHint")}
      trailing={<ToggleSwitch label={label} {...toggle} />}
    />
  );
}
