/*
 * Takes the backup code or password and hands it to restoreFromCode. The text, the busy flag and
 * the error live in the setup store rather than in this component, so the restore can report back
 * by changing the store. While it is busy, the field, the submit button and the way to the
 * "forgot" step are held, but the back button is not.
 */
import { Keyboard } from "lucide-react";
import type { FormEvent } from "react";
import { AuthButton } from "../../app/ui/auth/AuthButton.tsx";
import { AuthField } from "../../app/ui/auth/AuthField.tsx";
import { translate } from "../../text/translate.ts";
import { BACKUP_CODE_ENTRY_NAME } from "../code/backupCodeNames.ts";
import { RememberRow } from "./RememberRow.tsx";
import { restoreFromCode } from "./restoreFromCode.ts";
import { SetupBackButton } from "./SetupBackButton.tsx";
import { SetupError } from "./SetupError.tsx";
import { SetupStepHeader } from "./SetupStepHeader.tsx";
import { changeSetup, useSetupStore } from "./setupStore.ts";

/** Takes the backup code or the backup password. */
export function CodeForm() {
  // CreateStep edits this same store field, so the value is shared between the two forms and
  // outlives this component.
  const passphrase = useSetupStore((state) => state.passphrase);
  const busy = useSetupStore((state) => state.busy);

  // Runs for the button and for the Enter key alike. Without preventDefault the browser would
  // submit the form itself and reload the page, losing the state of the setup. The text is passed
  // on exactly as typed; nothing is trimmed here.
  function submit(event: FormEvent): void {
    event.preventDefault();
    void restoreFromCode(passphrase);
  }

  // Both ways out clear errorText, so that a message about a failed attempt does not turn up in
  // the next view. Neither of them clears the typed passphrase.
  return (
    <form className="grid gap-4" onSubmit={submit}>
      <SetupBackButton
        label={translate("auth.setup.backToOptions")}
        onClick={() => changeSetup({ errorText: "", enterFormOpen: false })}
        testId="button-back-to-options"
      />
      <SetupStepHeader
        icon={Keyboard}
        title={translate("auth.setup.options.enter")}
        subtitle={translate("auth.setup.enterSubtitle")}
      />
      {/* Has password managers fill in the code saved under this name. */}
      <input type="text" autoComplete="username" value={BACKUP_CODE_ENTRY_NAME} readOnly hidden />
      <AuthField
        id="restore-passphrase"
        label={translate("auth.setup.codeLabel")}
        type="password"
        revealable
        autoComplete="current-password"
        autoCapitalize="off"
        spellCheck={false}
        autoFocus
        disabled={busy}
        value={passphrase}
        onChange={(event) => changeSetup({ passphrase: event.target.value })}
        data-testid="input-restore-passphrase"
      />
      <RememberRow />
      <SetupError />
      <AuthButton type="submit" busy={busy} data-testid="button-restore-messages">
        {translate("auth.continue")}
      </AuthButton>
      <button
        type="button"
        className="text-button"
        disabled={busy}
        onClick={() => changeSetup({ errorText: "", step: "forgot" })}
        data-testid="button-forgot-recovery"
      >
        {translate("auth.setup.forgotIt")}
      </button>
    </form>
  );
}
