/*
 * Has the user type a new backup password twice and starts making the backup from it. Both entries
 * are kept in the setup store, where createBackupFromForm finds them, so submitting passes no
 * values along. The same form serves a first backup and a reset: resetMode changes the titles,
 * adds a warning and swaps the skip footer for a way back to the "forgot" step.
 */
import { LockKeyhole, TriangleAlert } from "lucide-react";
import { type FormEvent, useState } from "react";
import { AuthButton } from "../../app/ui/auth/AuthButton.tsx";
import { AuthField, type FieldNote } from "../../app/ui/auth/AuthField.tsx";
import { translate } from "../../text/translate.ts";
import { createBackupFromForm, MIN_BACKUP_PASSWORD } from "./createBackup.ts";
import { SetupBackButton } from "./SetupBackButton.tsx";
import { SetupError } from "./SetupError.tsx";
import { SetupStepHeader } from "./SetupStepHeader.tsx";
import { changeSetup, useSetupStore } from "./setupStore.ts";
import { SkipFooter } from "./SkipFooter.tsx";

/**
 * Needs nothing from the component, so it stands outside it. preventDefault keeps the browser from
 * reloading the page.
 */
function submit(event: FormEvent): void {
  event.preventDefault();
  void createBackupFromForm();
}

/** Has the user choose a backup password. */
export function CreateStep() {
  // Decides the way out as well as the wording: in a reset there is a back button and no skipping,
  // otherwise it is the other way round.
  const resetMode = useSetupStore((state) => state.resetMode);
  const busy = useSetupStore((state) => state.busy);
  return (
    <form className="grid gap-4" onSubmit={submit} data-testid="secure-session-create">
      {resetMode && <SetupBackButton onClick={() => changeSetup({ step: "forgot" })} />}
      <SetupStepHeader
        icon={LockKeyhole}
        title={translate(resetMode ? "auth.setup.create.titleNew" : "auth.setup.create.title")}
        subtitle={translate("auth.setup.create.subtitle")}
      />
      {resetMode && (
        <p className="flex gap-2 rounded-card bg-warning-tint p-3 type-label font-normal text-warning">
          <TriangleAlert className="icon s16" aria-hidden />
          {translate("auth.setup.create.resetWarning")}
        </p>
      )}
      <PasswordFields disabled={busy} />
      <SetupError />
      <div className="final">
        <AuthButton type="submit" busy={busy} data-testid="button-create-backup">
          {translate("auth.setup.create.submit")}
        </AuthButton>
      </div>
      {!resetMode && <SkipFooter testId="button-create-skip" />}
    </form>
  );
}

/**
 * The notes under the fields only inform; they do not hold back the submit button. The first turns
 * from "hint" to "ok" as soon as the password has MIN_BACKUP_PASSWORD characters, that length
 * included, while its text stays the same. It never turns into an error.
 */
function PasswordFields({ disabled }: { disabled: boolean }) {
  const resetMode = useSetupStore((state) => state.resetMode);
  const passphrase = useSetupStore((state) => state.passphrase);
  const confirmation = useSetupStore((state) => state.confirmation);
  // Set when the confirmation field first loses focus and never set back. From then on a mismatch
  // shows while typing too, until the two entries agree.
  const [touched, setTouched] = useState(false);
  return (
    <>
      <AuthField
        id="new-passphrase"
        label={translate(resetMode ? "auth.setup.create.newPasswordLabel" : "auth.setup.create.passwordLabel")}
        type="password"
        revealable
        autoComplete="new-password"
        note={{
          tone: passphrase.length >= MIN_BACKUP_PASSWORD ? "ok" : "hint",
          text: translate("auth.setup.create.passwordHint"),
        }}
        disabled={disabled}
        value={passphrase}
        onChange={(event) => changeSetup({ passphrase: event.target.value })}
        data-testid="input-new-passphrase"
      />
      <AuthField
        id="confirm-new-passphrase"
        label={translate("auth.setup.create.confirmLabel")}
        type="password"
        revealable
        autoComplete="new-password"
        note={confirmationNote(passphrase, confirmation, touched)}
        disabled={disabled}
        value={confirmation}
        onChange={(event) => changeSetup({ confirmation: event.target.value })}
        onBlur={() => setTouched(true)}
        data-testid="input-confirm-new-passphrase"
      />
    </>
  );
}

/** Nobody is told of a mistake while still typing. */
function confirmationNote(passphrase: string, confirmation: string, touched: boolean): FieldNote | undefined {
  // Comes first because two empty fields are equal and would otherwise be reported as a match.
  if (!confirmation) return undefined;
  if (confirmation === passphrase) return { tone: "ok", text: translate("auth.setup.create.match") };
  // With the password "abcdef", a confirmation of "abc" gives no note before the first blur and an
  // error after it; "abcdef" gives "ok" in both cases.
  return touched ? { tone: "error", text: translate("auth.setup.create.mismatch") } : undefined;
}
