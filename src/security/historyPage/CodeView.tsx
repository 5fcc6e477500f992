/*
 * Shows a backup code and offers to copy, download or print it before the user confirms having
 * kept it. The three ways report their result differently (a boolean promise, a promise that may
 * reject, a plain boolean), and each is turned into the one shared `failure` message. Confirming
 * doesn't depend on having used any of them. `isAppCode` decides the hint and whether the
 * confirmation is recorded.
 */
import { Check, Copy, Download, type LucideIcon, Printer } from "lucide-react";
import { useState } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { canPrint } from "../../app/native/canPrint.ts";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";
import { SettingsButton } from "../../app/ui/settings/SettingsButton.tsx";
import { useCopy } from "../../app/ui/useCopy.ts";
import type { TextKey } from "../../text/catalogue.ts";
import { translate } from "../../text/translate.ts";
import { markBackupCodeSaved } from "../code/backupCode.ts";
import { saveBackupCodeFile } from "../code/backupCodeFile.ts";
import { BackupCodeGrid } from "../code/BackupCodeGrid.tsx";
import { noteCode } from "../code/codeNote.ts";
import { printBackupCode } from "../code/printBackupCode.ts";

const COPIED_MS = 2000;

interface CodeViewProps {
  userId: string;
  code: string;
  /** The code that the app made by itself and keeps, not the one of a password just chosen. */
  isAppCode: boolean;
  onSaved(): void;
}

/** The backup code, with the ways to keep it. */
export function CodeView({ userId, code, isAppCode, onSaved }: CodeViewProps) {
  const { copied, copy } = useCopy(COPIED_MS);
  // Holds a text key, not a translated text. There is one for all three ways, so a later success
  // clears the message of an earlier failure.
  const [failure, setFailure] = useState<TextKey>();
  // The code with its surrounding text, for the file and the printed page. Copying takes the bare
  // code, so that it can be pasted into a field as it is.
  const fileText = translate("settings.chatHistory.codeFile", { code });
  // Called with a text key, it gives the handler for a promise of a boolean: true clears the
  // message, false shows that text.
  const failsWith = (text: TextKey) => (worked: boolean) => setFailure(worked ? undefined : text);

  const copyCode = () => void copy(code).then(failsWith("chats.backup.copyFailed"));
  // Saving signals failure by rejecting, so it needs the second handler of `then` instead of
  // `failsWith`.
  const download = () =>
    void saveBackupCodeFile(fileText).then(
      () => setFailure(undefined),
      () => setFailure("settings.chatHistory.saveFailed"),
    );
  // Opens its window directly in the click, with nothing awaited before it, because browsers tend
  // to block windows that open later. False means that none was opened.
  function print(): void {
    const opened = printBackupCode({ title: translate("settings.chatHistory.codeFileTitle"), code: fileText });
    setFailure(opened ? undefined : "settings.chatHistory.printFailed");
  }
  // Only an app code is recorded as saved. The note is not waited for, and without a client it is
  // skipped, so neither holds up leaving the screen.
  function confirmSaved(): void {
    const client = getClient();
    if (isAppCode) markBackupCodeSaved(userId);
    if (isAppCode && client) void noteCode(client);
    onSaved();
  }

  return (
    <div className="page-stack" data-testid="backup-code-step">
      <p className="text-dimmed">{translate(`settings.chatHistory.code.${isAppCode ? "appCodeHint" : "hint"}`)}</p>
      <BackupCodeGrid code={code} />
      <div className="flex gap-2">
        <WayButton way="copy" icon={copied ? Check : Copy} text={copied ? "copied" : "copy"} onClick={copyCode} />
        <WayButton way="download" icon={Download} onClick={download} />
        {canPrint() && <WayButton way="print" icon={Printer} onClick={print} />}
      </div>
      {failure && <AlertText>{translate(failure)}</AlertText>}
      <SettingsButton onClick={confirmSaved} testId="button-close-success">
        {translate("settings.chatHistory.code.saved")}
      </SettingsButton>
    </div>
  );
}

/**
 * These words are also parts of test ids and translation keys: "copy" gives
 * `button-copy-recovery-key`. Renaming one changes both.
 */
type Way = "copy" | "download" | "print";

interface WayButtonProps {
  way: Way;
  /**
   * Differs from `way` only while the copy button says "copied"; the test id stays the same
   * meanwhile.
   */
  text?: Way | "copied";
  icon: LucideIcon;
  onClick(): void;
}

function WayButton({ way, text = way, icon: Icon, onClick }: WayButtonProps) {
  // Each as wide as its word asks for: three equal ones are too narrow for the longest on a small phone.
  return (
    <SettingsButton
      tone="secondary"
      className="w-auto grow gap-1.5"
      onClick={onClick}
      testId={`button-${way}-recovery-key`}
    >
      <Icon className="icon s16" aria-hidden />
      <span className="type-label">{translate(`settings.chatHistory.code.${text}`)}</span>
    </SettingsButton>
  );
}
