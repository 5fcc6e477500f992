/*
 * Guides a user who has lost the backup password or code, from searching for it, through approval
 * by another device, to starting over. The ways that keep the history share `onRestore`; only the
 * last button gives it up, and it stays disabled until the user ticks that this is understood.
 * Nothing is changed from here, as both callbacks merely lead to another screen.
 */
import { FileKey, KeyRound, MonitorSmartphone } from "lucide-react";
import { useState } from "react";
import { SettingsButton } from "../../app/ui/settings/SettingsButton.tsx";
import { CardGroup, SectionCaption, SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import { TickLabel } from "../../app/ui/TickLabel.tsx";
import { translate } from "../../text/translate.ts";
import { BACKUP_CODE_FILE_NAME } from "../code/backupCodeNames.ts";

interface ForgotViewProps {
  /** Without one, it's the backup code that is lost. */
  hasPassword: boolean;
  /**
   * Serves two rows, finding the code and approving from another device, because both continue on
   * the same restore screen.
   */
  onRestore(): void;
  /**
   * Opens the password form with `replaceBackup` set. The old backup is untouched until that form
   * is submitted.
   */
  onReset(): void;
}

/** What is left without the backup password, the least loss first. */
export function ForgotView({ hasPassword, onRestore, onReset }: ForgotViewProps) {
  // Lives only as long as this screen, so the tick has to be set anew each time the user comes
  // back.
  const [understood, setUnderstood] = useState(false);
  // The password manager row has no `onClick`: it is advice about a place outside the app.
  return (
    <div className="page-stack" data-testid="settings-forgot-recovery-guide">
      <p className="text-dimmed">{translate(`settings.chatHistory.forgot.${hasPassword ? "intro" : "introCode"}`)}</p>
      <CardGroup>
        <SettingsRow
          icon={KeyRound}
          label={translate("settings.chatHistory.forgot.passwordManager")}
          sub={translate("settings.chatHistory.forgot.passwordManagerHint")}
        />
        <SettingsRow
          icon={FileKey}
          label={translate("settings.chatHistory.forgot.findCode")}
          sub={translate("settings.chatHistory.forgot.findCodeHint", { file: BACKUP_CODE_FILE_NAME })}
          onClick={onRestore}
        />
        <SettingsRow
          icon={MonitorSmartphone}
          label={translate("settings.chatHistory.approve")}
          sub={translate("settings.chatHistory.forgot.approveHint")}
          onClick={onRestore}
        />
      </CardGroup>
      <div className="pt-1.5">
        <SectionCaption className="ml-0">{translate("settings.chatHistory.forgot.stillCantFind")}</SectionCaption>
        <TickLabel
          label={translate("settings.chatHistory.forgot.understood")}
          checked={understood}
          onChange={setUnderstood}
          testId="checkbox-settings-reset-recovery-understood"
        />
      </div>
      <SettingsButton tone="danger" disabled={!understood} onClick={onReset} testId="button-settings-reset-recovery">
        {translate("settings.chatHistory.forgot.reset")}
      </SettingsButton>
    </div>
  );
}
