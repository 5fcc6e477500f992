/*
 * Shows a backup code with ways to copy, download or print it, and holds the user there until a
 * box is ticked. Two flows end here, told apart by whether the set-up store holds a passphrase:
 * the form's, where the password also matters, and the automatic one, which has none and waits for
 * this screen. The code is read from the store once and handed down to the grid and the buttons. A
 * failed download or print is written to the store's errorText, which SetupError displays.
 */
import { Check, Copy, Download, FileKey, Printer } from "lucide-react";
import { canPrint } from "../../app/native/canPrint.ts";
import { AuthButton } from "../../app/ui/auth/AuthButton.tsx";
import { TickLabel } from "../../app/ui/TickLabel.tsx";
import { useCopy } from "../../app/ui/useCopy.ts";
import { translate } from "../../text/translate.ts";
import { saveBackupCodeFile } from "../code/backupCodeFile.ts";
import { BackupCodeGrid } from "../code/BackupCodeGrid.tsx";
import { printBackupCode } from "../code/printBackupCode.ts";
import { saveCodeAndContinue } from "./createBackup.ts";
import { RememberRow } from "./RememberRow.tsx";
import { SetupError } from "./SetupError.tsx";
import { SetupStepHeader } from "./SetupStepHeader.tsx";
import { changeSetup, useSetupStore } from "./setupStore.ts";

const COPIED_MS = 2000;

/** Shows the new backup code once, to be kept somewhere safe. */
export function RecoveryKeyStep() {
  const code = useSetupStore((state) => state.recoveryCode);
  // Selects only whether there is a password, so the component doesn't handle the text itself. It
  // decides the subtitle, the tick's label and whether RememberRow is offered: without a password
  // there is nothing to remember the key under.
  const hasPassword = useSetupStore((state) => state.passphrase !== "");
  // Lives in the store, not in the component, so startResetForm and the automatic set-up can clear
  // it when a different code is to be shown.
  const savedConfirmed = useSetupStore((state) => state.savedConfirmed);
  const busy = useSetupStore((state) => state.busy);
  return (
    <div className="grid gap-4" data-testid="secure-session-key">
      <SetupStepHeader
        icon={FileKey}
        title={translate("auth.setup.code.title")}
        subtitle={translate(hasPassword ? "auth.setup.code.withPassword" : "auth.setup.code.noStorage")}
      />
      <BackupCodeGrid code={code} />
      <WaysToKeep code={code} />
      {hasPassword && <RememberRow />}
      <TickLabel
        label={translate(hasPassword ? "auth.setup.code.savedBoth" : "auth.setup.code.saved")}
        checked={savedConfirmed}
        onChange={(checked) => changeSetup({ savedConfirmed: checked })}
        testId="checkbox-saved-recovery-key"
      />
      <SetupError />
      <div className="final">
        <AuthButton
          disabled={!savedConfirmed}
          busy={busy}
          onClick={() => void saveCodeAndContinue()}
          data-testid="button-save-continue"
        >
          {translate("auth.setup.code.continue")}
        </AuthButton>
      </div>
    </div>
  );
}

function WaysToKeep({ code }: { code: string }) {
  // Each as wide as its word asks for: three equal ones are too narrow for the longest on a small phone.
  return (
    <div className="flex gap-2 *:w-auto *:grow *:gap-1.5">
      <CopyButton code={code} />
      <AuthButton tone="secondary" onClick={() => void downloadBackupCode(code)} data-testid="button-download">
        <Download className="icon s16" aria-hidden />
        <span className="type-label">{translate("auth.setup.code.download")}</span>
      </AuthButton>
      {canPrint() && (
        <AuthButton tone="secondary" onClick={() => print(code)} data-testid="button-print">
          <Printer className="icon s16" aria-hidden />
          <span className="type-label">{translate("auth.setup.code.print")}</span>
        </AuthButton>
      )}
    </div>
  );
}

/**
 * A component of its own, so that the change from "copy" to "copied" and back redraws this button
 * alone.
 */
function CopyButton({ code }: { code: string }) {
  const { copied, copy } = useCopy(COPIED_MS);
  return (
    <AuthButton tone="secondary" onClick={() => void copy(code)} data-testid="button-copy">
      {copied ? <Check className="icon s16 text-success" aria-hidden /> : <Copy className="icon s16" aria-hidden />}
      <span className="type-label">{translate(copied ? "auth.setup.code.copied" : "auth.setup.code.copy")}</span>
    </AuthButton>
  );
}

/**
 * Puts the code on a line of its own, with an empty line before and after it, between the
 * translated title and the explanation.
 */
async function downloadBackupCode(code: string): Promise<void> {
  const text = [translate("auth.setup.codeFile.title"), "", code, "", translate("auth.setup.codeFile.body")].join("\n");
  // The button ignores the returned promise, so a failure has to be caught here; otherwise the
  // user would see nothing and the rejection would go unhandled.
  await saveBackupCodeFile(text).catch((error: unknown) => {
    console.error("[SecureSession] Saving the code file failed:", error);
    changeSetup({ errorText: translate("auth.setup.downloadFailed") });
  });
}

/**
 * Within this module the name hides the browser's global print, so the button's handler calls this
 * function.
 */
function print(code: string): void {
  // Failure comes back as a falsy result, not as an exception, hence the check below instead of a
  // catch.
  const opened = printBackupCode({
    title: translate("auth.setup.codeFile.title"),
    text: translate("auth.setup.codeFile.printBody"),
    code,
  });
  if (!opened) changeSetup({ errorText: translate("auth.setup.printFailed") });
}
