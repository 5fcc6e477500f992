/*
 * Shows the field for a user name and hands what was typed to the sign-in state in `signin`. The
 * text comes from the parent, which hears of each change through onChange and passes the new value
 * back down. Busy and error come from `signin`, so a failed request is explained right under the
 * field.
 */
import { Smartphone } from "lucide-react";
import type { FormEvent } from "react";
import { AuthButton } from "../../app/ui/auth/AuthButton.tsx";
import { AuthField } from "../../app/ui/auth/AuthField.tsx";
import { translate } from "../../text/translate.ts";
import { AuthTitle } from "../frame/AuthTitle.tsx";
import { ScanInsteadButton } from "./ScanInsteadButton.tsx";
import type { PhoneSignin } from "./usePhoneSignin.ts";

interface AskByNameFormProps {
  signin: PhoneSignin;
  /**
   * Raw text as typed; askByName trims it, and answers blank input with an error in place of a
   * request.
   */
  user: string;
  onChange: (user: string) => void;
}

/** Asks the devices of a user, given their name, to let this one in. */
export function AskByNameForm({ signin, user, onChange }: AskByNameFormProps) {
  const { busy, error } = signin;

  function onSubmit(event: FormEvent) {
    // Without this the browser would submit the form itself and reload the page, losing the
    // sign-in state.
    event.preventDefault();
    void signin.askByName(user);
  }

  return (
    <>
      <AuthTitle title={translate("auth.login.withPhone")} />
      <form className="grid gap-3" onSubmit={onSubmit} noValidate>
        <AuthField
          id="user"
          label={translate("auth.phone.userLabel")}
          autoComplete="username"
          autoCapitalize="none"
          spellCheck={false}
          autoFocus
          disabled={busy}
          value={user}
          onChange={(event) => onChange(event.target.value)}
          note={error ? { tone: "error", text: error } : undefined}
          noteTestId="text-phone-signin-error"
          data-testid="input-phone-signin-user"
        />
        <AuthButton type="submit" busy={busy} data-testid="button-phone-signin-ask">
          {!busy && <Smartphone className="icon s16" aria-hidden />}
          {translate("auth.continue")}
        </AuthButton>
      </form>
      <ScanInsteadButton signin={signin} />
    </>
  );
}
