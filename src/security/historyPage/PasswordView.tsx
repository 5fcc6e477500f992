/*
 * Takes a new backup password twice, checks it, and sets up the key backup with it. Input that
 * fails a check is refused here and never reaches the setup, while the result of a real try goes
 * up through `onOutcome` and a failure comes back as the `failure` prop. `refusal` and `failure`
 * therefore share one error line, with `refusal` first. `onSettled` follows each real try,
 * including one that the user cancelled.
 */
import { type FormEvent, useState } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { PasswordCheckCancelled } from "../../app/session/passwordCheck/passwordCheckStore.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { classNames } from "../../app/ui/classNames.ts";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";
import { LabeledInput } from "../../app/ui/settings/LabeledInput.tsx";
import { SettingsButton } from "../../app/ui/settings/SettingsButton.tsx";
import { CardGroup } from "../../app/ui/settings/SettingsRow.tsx";
import { translate } from "../../text/translate.ts";
import { backupFailureText } from "../backup/backupFailureText.ts";
import { setupKeyBackupWithPassphrase } from "../backup/setupKeyBackupWithPassphrase.ts";
import { storeSskInBrowserBestEffort } from "../rememberedKey.ts";
import { MIN_BACKUP_PASSWORD } from "../setup/createBackup.ts";
import type { ChangeOutcome } from "./changeOutcome.ts";
import { RememberKeyRow } from "./statusRows.tsx";

interface PasswordViewProps {
  hasBackup: boolean;
  /** The user has agreed to give up a backup that this device can't open. */
  replaceBackup: boolean;
  /** Of the last try. */
  failure?: string;
  onOutcome(outcome: ChangeOutcome): void;
  /** The try is over, however it went: the backup may be another one now. */
  onSettled(): void;
}

/** Has the user choose a backup password, the first or a new one. */
export function PasswordView({ hasBackup, replaceBackup, failure, onOutcome, onSettled }: PasswordViewProps) {
  const [password, setPassword] = useState("");
  const [confirmation, setConfirmation] = useState("");
  // On by default, so the key is stored in this browser unless the user switches that off.
  const [remember, setRemember] = useState(true);
  const [busy, setBusy] = useState(false);
  /** Why the form wasn't sent. An empty one takes the last failure away. */
  const [refusal, setRefusal] = useState<string>();
  // `??` and not `||`, because an empty `refusal` has to win over `failure`: "" shows nothing,
  // whereas undefined lets the last failure through. While a try runs, neither is shown.
  const error = busy ? "" : (refusal ?? failure);
  // The minimum itself is enough. The same value colours the hint and guards the submit, so the
  // two can't disagree.
  const longEnough = password.length >= MIN_BACKUP_PASSWORD;

  async function submit(event: FormEvent): Promise<void> {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    const client = getClient();
    // Read at submit time, so the try uses the account and homeserver that are current then.
    const { userId, homeserver, setNeedsFirstTimeSetup, setShowFirstTimeSetup } = useSessionStore.getState();
    // The first check that fails decides the message: a short password with a different
    // confirmation is reported as too short. These returns come before `busy` is set, so they
    // leave nothing to reset.
    if (!longEnough) return setRefusal(translate("settings.chatHistory.tooShort"));
    if (password !== confirmation) return setRefusal(translate("settings.chatHistory.mismatch"));
    if (!client || !userId) return setRefusal(translate("settings.chatHistory.notReady"));
    // Back to undefined, not "", so that a failure of this try can show once `busy` is off.
    setRefusal(undefined);
    setBusy(true);
    try {
      // `replaceBackup` passes on consent given on an earlier screen; this form doesn't ask for
      // it.
      const { recoveryKey, oldCodeWithdrawn } = await setupKeyBackupWithPassphrase(client, password, { replaceBackup });
      // The password is in force: nothing that fails after this may keep the code from its user.
      onOutcome({ code: recoveryKey, oldCodeWithdrawn });
      // Waits for the new recovery key, so a failed setup leaves the remembered key as it was.
      if (remember) await storeSskInBrowserBestEffort(userId, recoveryKey, password, homeserver);
      // Reached only after a successful setup, so a failed or cancelled one leaves the first-time
      // flags alone.
      setNeedsFirstTimeSetup(false);
      setShowFirstTimeSetup(false);
    } catch (reason) {
      console.error("[ChatHistory] Setting the backup password failed:", reason);
      const failure = backupFailureText(reason, translate("settings.chatHistory.setupFailed"));
      // Cancelling the password check is the user's choice and no failure: the empty refusal also
      // hides the message of an earlier try. Other errors go up with `replaceBackup`, so the form
      // that comes back keeps it.
      if (reason instanceof PasswordCheckCancelled) setRefusal("");
      else onOutcome({ failure, replaceBackup });
    }
    // Runs after success and failure alike, since the catch above doesn't rethrow.
    setBusy(false);
    onSettled();
  }

  // "new-password" tells password managers to offer a fresh password instead of filling in a saved
  // one. `as const` keeps the literal types for the inputs.
  const secret = { type: "password", autoComplete: "new-password" } as const;
  return (
    <form className="page-stack" onSubmit={(event) => void submit(event)}>
      <p className="text-dimmed">{translate(`settings.chatHistory.password.${hasBackup ? "change" : "create"}Hint`)}</p>
      <div>
        <LabeledInput
          {...secret}
          id="backup-password"
          label={translate("settings.chatHistory.password.label")}
          autoFocus
          value={password}
          onChange={setPassword}
          testId="input-passphrase"
        />
        <p className={classNames("mt-1.5 type-note", longEnough ? "text-success" : "text-faint")}>
          {longEnough && "✓ "}
          {translate("settings.chatHistory.password.minLength")}
        </p>
      </div>
      <LabeledInput
        {...secret}
        id="backup-password-again"
        label={translate("settings.chatHistory.password.confirm")}
        value={confirmation}
        onChange={setConfirmation}
        testId="input-confirm-passphrase"
      />
      <CardGroup>
        <RememberKeyRow checked={remember} onChange={setRemember} testId="checkbox-remember-recovery" />
      </CardGroup>
      {error && <AlertText>{error}</AlertText>}
      <SettingsButton type="submit" busy={busy} testId="button-confirm-setup">
        {translate(`settings.chatHistory.password.${hasBackup ? "change" : "create"}`)}
      </SettingsButton>
    </form>
  );
}
