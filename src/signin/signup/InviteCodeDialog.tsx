/*
 * Holds the typed code and its error, has the server check the code and hands it to onAccept once
 * it is found valid. Both the Continue button and Enter in the field lead to the same check.
 * Leaving the dialog by Cancel or by closing goes to the log-in page, so there is no way past it
 * without a code.
 */
import { type FormEvent, useState } from "react";
import { useNavigate } from "react-router";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { AuthField } from "../../app/ui/auth/AuthField.tsx";
import { ConfirmDialog } from "../../app/ui/ConfirmDialog.tsx";
import { translate } from "../../text/translate.ts";
import { isInviteCodeValid } from "./inviteCode.ts";

interface InviteCodeDialogProps {
  code: string;
  error?: string;
  onAccept: (code: string) => void;
}

/** Asks for the code without which nobody can sign up here. */
export function InviteCodeDialog({ code, error, onAccept }: InviteCodeDialogProps) {
  const navigate = useNavigate();
  // The code and error props are starting values only: a later change of either doesn't reach a
  // dialog that is already mounted.
  const [typed, setTyped] = useState(code);
  const [codeError, setCodeError] = useState(error);
  const [checking, setChecking] = useState(false);

  async function check() {
    const code = typed.trim();
    // Input of spaces alone is trimmed to nothing and ends here, before a request is sent and
    // before checking is set.
    if (!code) return setCodeError(translate("auth.register.codeRequired"));
    setChecking(true);
    setCodeError(undefined);
    try {
      // An unreadable answer comes back as undefined and counts as an invalid code here; a request
      // that fails throws and gets codeCheckFailed instead. What onAccept receives is the trimmed
      // code, so " abc " arrives as "abc".
      if (await isInviteCodeValid(code)) onAccept(code);
      else setCodeError(translate("auth.register.codeInvalid"));
    } catch {
      setCodeError(translate("auth.register.codeCheckFailed"));
    }
    // Reached after a valid code, an invalid one and a failure alike, so the field and button can
    // be used again if the dialog stays open.
    setChecking(false);
  }

  function onSubmit(event: FormEvent) {
    // Otherwise the browser would submit the form itself and reload the page. The Continue button
    // sits outside the form, among the dialog's actions, and so calls check on its own.
    event.preventDefault();
    void check();
  }

  const leave = () => void navigate("/login");
  return (
    <ConfirmDialog
      open
      onClose={leave}
      className="dark"
      title={translate("auth.register.codeTitle")}
      testId="invite-code-dialog"
      actions={
        <>
          <ActionButton onClick={leave}>{translate("auth.cancel")}</ActionButton>
          <ActionButton
            tone="primary"
            disabled={checking}
            onClick={() => void check()}
            data-testid="button-invite-continue"
          >
            {translate(checking ? "auth.checking" : "auth.continue")}
          </ActionButton>
        </>
      }
    >
      <p>{translate("auth.register.codeBody")}</p>
      <form className="mt-4" onSubmit={onSubmit} noValidate>
        <AuthField
          id="inviteCode"
          label={translate("auth.register.code")}
          autoComplete="off"
          autoCapitalize="none"
          spellCheck={false}
          autoFocus
          disabled={checking}
          value={typed}
          onChange={(event) => {
            setTyped(event.target.value);
            // The error belongs to the code that was checked, and no longer fits once the text
            // changes.
            setCodeError(undefined);
          }}
          note={codeError ? { tone: "error", text: codeError } : undefined}
          noteTestId="text-register-code-error"
          data-testid="input-register-code"
        />
      </form>
    </ConfirmDialog>
  );
}
