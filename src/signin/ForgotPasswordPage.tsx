/*
 * Shows one of three screens from a single component: the form, the panel that says an e-mail was
 * sent, and the final message. `submit` checks the fields, then waits for `reset` from
 * `usePasswordReset`; while that hook offers a `resend`, the panel stands in for the form. A
 * result of true leads to the final message, and a failure is turned into notes by `resetErrors`.
 * The typed values live in this component, so they are still there when the user returns from the
 * panel to change the address.
 */
import { type FormEvent, useState } from "react";
import { Link } from "react-router";
import { readRefusal } from "../app/errors/readRefusal.ts";
import { leftLink } from "../app/session/signIn/awaitedLink.ts";
import { EMAIL_SEND_TIMEOUT_MESSAGE } from "../app/session/signIn/emailTimeout.ts";
import { AuthAlert } from "../app/ui/auth/AuthAlert.tsx";
import { AuthButton } from "../app/ui/auth/AuthButton.tsx";
import { AuthField, type FieldNote } from "../app/ui/auth/AuthField.tsx";
import { AuthLayout } from "../app/ui/auth/AuthLayout.tsx";
import { RichText } from "../text/RichText.tsx";
import { translate } from "../text/translate.ts";
import { isEmailAddress, PASSWORD_MIN_LENGTH } from "./fieldRules.ts";
import { usePasswordReset } from "./forgot/usePasswordReset.ts";
import { AuthTitle } from "./frame/AuthTitle.tsx";
import { CheckEmailPanel } from "./frame/CheckEmailPanel.tsx";
import { EarlierDeviceNote } from "./frame/EarlierDeviceNote.tsx";
import { LeftLinkNote } from "./frame/LeftLinkNote.tsx";
import { useSigninPageState } from "./login/pageState.ts";

/**
 * `email` and `password` show under their fields, `form` as an alert above the button. A missing
 * entry means no note.
 */
interface Errors {
  email?: string;
  password?: string;
  form?: string;
}

/** Sets a new password with the help of an e-mail, or the first one of an account that came through a provider. */
export function ForgotPasswordPage() {
  const { email: givenEmail, addPassword } = useSigninPageState();
  const left = leftLink("newPassword");
  // An empty given address counts as none, hence `||`: the address of a link that is still awaited
  // comes next, then an empty field. This only sets the starting value and never overwrites what
  // is typed.
  const [email, setEmail] = useState(givenEmail || (left?.email ?? ""));
  const [password, setPassword] = useState("");
  const [errors, setErrors] = useState<Errors>({});
  const [done, setDone] = useState(false);
  const { busy, resend, reset, cancel } = usePasswordReset();

  async function submit(event: FormEvent) {
    event.preventDefault();
    const found = validate(email, password);
    // Set even when nothing was found, which also clears the alert of an earlier attempt, as
    // `validate` never fills `form`.
    setErrors(found);
    if (found.email || found.password) return;
    try {
      // A false result is no error: the page just doesn't move on to the final message. Other
      // devices are to be logged out when a forgotten password is replaced, but not when an
      // account gets its first one.
      if (await reset({ email: email.trim(), newPassword: password, logoutDevices: !addPassword })) setDone(true);
    } catch (failure) {
      setErrors(resetErrors(failure));
    }
  }

  // Checked before `resend`, so the final message wins even if the hook still offers to send
  // again.
  if (done) {
    return (
      <AuthLayout testId="forgot-password-page">
        <div className="grid gap-3" data-testid="password-reset-done">
          <AuthTitle
            title={translate(addPassword ? "auth.used.added" : "auth.forgot.doneTitle")}
            subtitle={addPassword ? undefined : translate("auth.forgot.doneBody")}
          />
          {!addPassword && <EarlierDeviceNote className="mb-3 text-dimmed" />}
          <Link to="/login" className="wide-button" data-testid="link-reset-sign-in">
            {translate("auth.login.title")}
          </Link>
        </div>
      </AuthLayout>
    );
  }
  if (resend) {
    const values = { email: email.trim() };
    return (
      <AuthLayout testId="forgot-password-page">
        <CheckEmailPanel
          testId="password-reset-sent"
          line={<RichText textKey="auth.forgot.sentLine" tags={{ b: <b /> }} values={values} escapeValues />}
          onResend={resend}
          onChangeEmail={cancel}
        />
      </AuthLayout>
    );
  }
  // Compares with the trimmed address, as `reset` gets it. Typing a different one turns the button
  // back into the one that sends an e-mail. Without an awaited link this is false even for an
  // empty field, since undefined isn't "".
  const goesOn = left?.email === email.trim();
  const submitText = goesOn ? "auth.continue" : busy ? "auth.forgot.sending" : "auth.forgot.send";
  return (
    <AuthLayout testId="forgot-password-page" footer={<Link to="/login">{translate("auth.backToSignIn")}</Link>}>
      <AuthTitle
        title={translate(addPassword ? "auth.used.addPassword" : "auth.forgot.title")}
        subtitle={addPassword ? undefined : translate("auth.forgot.subtitle")}
      />
      <LeftLinkNote purpose="newPassword" onItsForm />
      <form className="grid gap-4" onSubmit={(event) => void submit(event)} noValidate>
        <AuthField
          id="email"
          type="email"
          label={translate("auth.field.email")}
          placeholder={translate("auth.field.emailPlaceholder")}
          autoComplete="email"
          autoCapitalize="none"
          spellCheck={false}
          disabled={busy}
          value={email}
          onChange={(event) => {
            setEmail(event.target.value);
            // Takes away only this field's note; the others stay until the next attempt.
            setErrors({ ...errors, email: undefined });
          }}
          note={errorNote(errors.email)}
          noteTestId="text-reset-email-error"
          data-testid="input-reset-email"
        />
        <AuthField
          id="password"
          type="password"
          revealable
          label={translate("auth.field.newPassword")}
          placeholder={translate("auth.field.passwordHint")}
          autoComplete="new-password"
          disabled={busy}
          value={password}
          onChange={(event) => {
            setPassword(event.target.value);
            setErrors({ ...errors, password: undefined });
          }}
          note={errorNote(errors.password)}
          noteTestId="text-reset-password-error"
          data-testid="input-reset-password"
        />
        {errors.form && <AuthAlert testId="text-reset-error">{errors.form}</AuthAlert>}
        <AuthButton type="submit" busy={busy} data-testid="button-reset-submit">
          {translate(submitText)}
        </AuthButton>
      </form>
    </AuthLayout>
  );
}

const errorNote = (text?: string): FieldNote | undefined => (text ? { tone: "error", text } : undefined);

function validate(email: string, password: string): Errors {
  // Checks both fields, so two mistakes show at once. The password isn't trimmed, and one of
  // exactly `PASSWORD_MIN_LENGTH` passes.
  return {
    email: isEmailAddress(email) ? undefined : translate("auth.field.emailInvalid"),
    password: password.length < PASSWORD_MIN_LENGTH ? translate("auth.field.passwordTooShort") : undefined,
  };
}

/** Where the failure of a reset shows, and what it says. */
function resetErrors(failure: unknown): Errors {
  const { errcode: code, data } = readRefusal(failure);
  if (code === "M_WEAK_PASSWORD") return { password: translate("auth.field.passwordWeak") };
  if (code === "M_THREEPID_NOT_FOUND") return { email: translate("auth.forgot.noAccount") };
  if (code === "M_LIMIT_EXCEEDED") return { form: translate("auth.forgot.rateLimited") };
  // Some refusals are known only by their wording: "Password resets have been disabled" matches,
  // in any case of letters. A missing text becomes "undefined", which doesn't match.
  if (/resets? .*disabled/i.test(String(data?.error))) {
    return { form: translate("auth.forgot.noEmails") };
  }
  // Recognised by its exact message, so the constant has to be shared with the code that throws
  // it.
  const timedOut = failure instanceof Error && failure.message === EMAIL_SEND_TIMEOUT_MESSAGE;
  return { form: translate(timedOut ? "auth.forgot.emailFailed" : "auth.forgot.failed") };
}
