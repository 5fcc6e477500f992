/*
 * Covers the two cases in which this device can't read a backup: the account has none, or has one
 * that isn't open here. Both views are stateless and pair a warning with a way forward, leaving it
 * to the page what the callbacks do. WarningHero is shared with the view of an open backup, which
 * uses it when keys are still to be sent.
 */
import { FileKey, History, KeyRound, MonitorSmartphone, ShieldAlert } from "lucide-react";
import { SettingsButton } from "../../app/ui/settings/SettingsButton.tsx";
import { SettingsHero } from "../../app/ui/settings/SettingsHero.tsx";
import { CardGroup, SectionCaption, SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import { translate } from "../../text/translate.ts";
import { CheckRow } from "./statusRows.tsx";

/** The account has no backup. */
export function NoBackupView({ onSetUp }: { onSetUp(): void }) {
  // The button doesn't always lead to a new password: if the account's identity is on another
  // device, the page sends the user to restore instead.
  return (
    <>
      <WarningHero about="noBackup" />
      <CardGroup>
        <CheckRow label={translate("settings.chatHistory.noBackup.anyDevice")} />
        <CheckRow label={translate("settings.chatHistory.noBackup.keepHistory")} />
        <CheckRow label={translate("settings.chatHistory.noBackup.onlyYou")} />
      </CardGroup>
      <SettingsButton onClick={onSetUp} testId="button-setup-passphrase">
        {translate("settings.chatHistory.noBackup.setUp")}
      </SettingsButton>
    </>
  );
}

interface NotLoadedViewProps {
  /**
   * False hides the password row. Approval and the code are offered in either case.
   */
  hasPassword: boolean;
  /** This device has messages that it can't add to the backup. */
  lockedOut: boolean;
  onRestore(): void;
}

/** The account has a backup that this device can't open yet. */
export function NotLoadedView({ hasPassword, lockedOut, onRestore }: NotLoadedViewProps) {
  // `lockedOut` changes only the warning; the ways to load the history are the same. The rows
  // share one callback too, so which of them was clicked isn't passed on.
  return (
    <>
      <WarningHero about={lockedOut ? "lockedOut" : "notLoaded"} />
      <div>
        <SectionCaption>{translate("settings.chatHistory.notLoaded.waysToLoad")}</SectionCaption>
        <CardGroup>
          <SettingsRow
            icon={MonitorSmartphone}
            label={translate("settings.chatHistory.approve")}
            sub={translate("settings.chatHistory.notLoaded.approveHint")}
            onClick={onRestore}
            testId="button-load-history-approve"
          />
          {hasPassword && (
            <SettingsRow
              icon={KeyRound}
              label={translate("settings.chatHistory.notLoaded.enterPassword")}
              onClick={onRestore}
              testId="button-load-history-password"
            />
          )}
          <SettingsRow
            icon={FileKey}
            label={translate("settings.chatHistory.notLoaded.useCode")}
            onClick={onRestore}
            testId="button-load-history-code"
          />
        </CardGroup>
      </div>
    </>
  );
}

/**
 * `about` is put into the translation key, so a new value needs both a title and a body: "behind"
 * reads `settings.chatHistory.behind.title` and `.body`. Only "notLoaded" gets the milder history
 * icon.
 */
export function WarningHero({ about }: { about: "noBackup" | "notLoaded" | "lockedOut" | "behind" }) {
  return (
    <SettingsHero
      icon={about === "notLoaded" ? History : ShieldAlert}
      tone="warn"
      title={translate(`settings.chatHistory.${about}.title`)}
      description={translate(`settings.chatHistory.${about}.body`)}
      testId="chat-history-status"
    />
  );
}
