import { Link } from "react-router";
import { useSessionStore } from "../app/session/sessionStore.ts";
import { AuthLayout } from "../app/ui/auth/AuthLayout.tsx";
import { useWideLayout } from "../app/ui/auth/useWideLayout.ts";
import { WaitingLine } from "../app/ui/auth/WaitingLine.tsx";
import { classNames } from "../app/ui/classNames.ts";
import { translate } from "../text/translate.ts";
import { TermsLine } from "./frame/TermsLine.tsx";
import { EmailLoginForm } from "./login/EmailLoginForm.tsx";
import { LoginChoices } from "./login/LoginChoices.tsx";
import { useSignupAvailability } from "./signup/signupState.ts";

/** The front door of a signed-out user: the ways to sign in, or the form for signing in with an e-mail address. */
export function LoginPage({ emailMode = false }: { emailMode?: boolean }) {
  const wide = useWideLayout();
  const endingSession = useSessionStore((state) => state.endingSession);
  const signup = useSignupAvailability();
  const offersSignup = signup === true || signup === null;
  // Its line has its room from the start: nothing moves under a finger when the server has answered.
  const signupClass = classNames(!offersSignup && "invisible");

  if (endingSession) {
    return (
      <AuthLayout testId="login-page">
        <WaitingLine>{translate("auth.login.signingOut")}</WaitingLine>
      </AuthLayout>
    );
  }

  const footer = emailMode ? (
    <Link to="/login">{translate("auth.backToSignIn")}</Link>
  ) : (
    wide && (
      <span className={signupClass}>
        <CreateAccountLine />
      </span>
    )
  );
  return (
    <AuthLayout testId="login-page" footer={footer}>
      {emailMode ? <EmailLoginForm /> : <LoginChoices />}
      {(emailMode || !wide) && (
        <p className={classNames("small-print", signupClass)}>
          <CreateAccountLine />
          <small>
            <TermsLine textKey="auth.login.agreeTerms" />
          </small>
        </p>
      )}
    </AuthLayout>
  );
}

function CreateAccountLine() {
  return (
    <>
      {translate("auth.login.newHere")} <Link to="/register">{translate("auth.login.createAccount")}</Link>
    </>
  );
}
