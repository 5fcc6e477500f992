/*
 * Shows the form for signing in with a password and everything that may follow a failed try. The
 * form holds only the typed text; useEmailLogin runs the request and returns what to show: the
 * error, the seconds to wait, or the other ways in which the account signs in. Those ways replace
 * the error's own message and add provider buttons, along with a link for adding a password.
 */
import { type FormEvent, useEffect, useRef, useState } from "react";
import { Link } from "react-router";
import { AuthAlert } from "../../app/ui/auth/AuthAlert.tsx";
import { AuthButton } from "../../app/ui/auth/AuthButton.tsx";
import { AuthField } from "../../app/ui/auth/AuthField.tsx";
import { formatSeconds } from "../../app/values/formatSeconds.ts";
import { translate } from "../../text/translate.ts";
import { AuthTitle } from "../frame/AuthTitle.tsx";
import { LeftLinkNote } from "../frame/LeftLinkNote.tsx";
import { SlowNote } from "../frame/SlowNote.tsx";
import { SsoButtons } from "../providers/SsoButtons.tsx";
import { signupOffersEmail, useSignupAvailability } from "../signup/signupState.ts";
import { useSigninPageState } from "./pageState.ts";
import { formatSignInMethods, withoutPasswordMethod } from "./signinMethods.ts";
import { useEmailLogin } from "./useEmailLogin.ts";

/** Signs in with an e-mail address or a username, and a password. */
export function EmailLoginForm() {
  // Only the first value of the field comes from the page before; what the user types afterwards
  // isn't overwritten.
  const given = useSigninPageState();
  const [user, setUser] = useState(given.email);
  const [password, setPassword] = useState("");
  // While it's still unknown what sign-up offers, the label asks for an e-mail. The hook stands
  // first in the condition, so it runs on each render, as hooks must.
  const asksForEmail = useSignupAvailability() === undefined || signupOffersEmail();
  // Where accounts have no address, it's the username that people know.
  const userLabel = translate(asksForEmail ? "auth.field.email" : "auth.phone.userLabel");
  const passwordField = useRef<HTMLInputElement>(null);
  const { busy, error, otherMethods, secondsLeft, submit, cancel } = useEmailLogin();

  // Selects the refused password so that typing replaces it. Each failure is a new error object,
  // so a second wrong password triggers this again. A disabled field takes no focus, so the hook
  // has to end busy together with setting the error.
  useEffect(() => {
    if (error?.kind !== "credentials") return;
    passwordField.current?.focus();
    passwordField.current?.select();
  }, [error]);

  // Without this the browser would submit the form itself and load the page anew. The name is
  // trimmed later, in submit, while the password goes on exactly as typed.
  function onSubmit(event: FormEvent) {
    event.preventDefault();
    void submit(user, password);
  }

  // The note about an added password gives way to the first error. The link for adding one passes
  // the address and a flag through the route's state, where useSigninPageState reads them on the
  // next page; the address is trimmed here because submit trims only its own copy. During a
  // countdown just the button is blocked, so the fields can be corrected meanwhile.
  return (
    <>
      <AuthTitle title={translate("auth.login.emailTitle")} />
      <LeftLinkNote purpose="signUp" />
      <LeftLinkNote purpose="newPassword" />
      <form className="grid gap-3" onSubmit={onSubmit}>
        <AuthField
          id="login-user"
          aria-label={userLabel}
          placeholder={userLabel}
          autoComplete="username"
          autoCapitalize="none"
          spellCheck={false}
          required
          disabled={busy}
          value={user}
          onChange={(event) => setUser(event.target.value)}
          data-testid="input-username"
        />
        <AuthField
          ref={passwordField}
          id="login-password"
          type="password"
          revealable
          aria-label={translate("auth.field.password")}
          placeholder={translate("auth.field.password")}
          autoComplete="current-password"
          required
          disabled={busy}
          value={password}
          onChange={(event) => setPassword(event.target.value)}
          data-testid="input-password"
        />
        <Link to="/login/forgot" className="justify-self-end type-label">
          {translate("auth.login.forgotPassword")}
        </Link>
        {given.passwordAdded && !error && (
          <p role="status" className="text-success">
            {translate("auth.used.added")}
          </p>
        )}
        {error && (
          <AuthAlert icon={error.kind === "offline" ? "offline" : undefined} testId="text-login-error">
            {otherMethods
              ? translate("auth.used.noPassword", { way: formatSignInMethods(otherMethods) })
              : error.message}
          </AuthAlert>
        )}
        {otherMethods && (
          <>
            <SsoButtons divider={false} only={withoutPasswordMethod(otherMethods)} />
            <Link
              to="/login/forgot"
              state={{ email: user.trim(), add: true }}
              className="justify-self-center type-label"
            >
              {translate("auth.used.addPassword")}
            </Link>
          </>
        )}
        <AuthButton type="submit" busy={busy} disabled={secondsLeft > 0} data-testid="button-login">
          {submitLabel(busy, secondsLeft)}
        </AuthButton>
        <SlowNote waiting={busy} onCancel={cancel} />
      </form>
    </>
  );
}

/**
 * A running request comes before the countdown. With 30 seconds left and nothing running, the
 * button shows the remaining time; at 0 it shows its usual title.
 */
function submitLabel(busy: boolean, secondsLeft: number): string {
  if (busy) return translate("auth.login.signingIn");
  if (secondsLeft > 0) return translate("auth.login.tryAgainIn", { time: formatSeconds(secondsLeft) });
  return translate("auth.login.title");
}
