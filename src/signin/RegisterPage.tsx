/*
 * Picks one of four screens for making an account, testing state in a fixed order: registration
 * closed, email already in use, confirmation mail sent, and otherwise the form. The last three
 * work on the same sign-up object, so cancelling from a panel and submitting from the form concern
 * one attempt. Until it is known whether registration is open, the title shows without the form
 * and the provider buttons.
 */
import type { ReactNode } from "react";
import { Link } from "react-router";
import { AppLogo } from "../app/ui/auth/AppLogo.tsx";
import { AuthLayout } from "../app/ui/auth/AuthLayout.tsx";
import { useWideLayout } from "../app/ui/auth/useWideLayout.ts";
import { RichText } from "../text/RichText.tsx";
import { translate } from "../text/translate.ts";
import { AuthTitle } from "./frame/AuthTitle.tsx";
import { CheckEmailPanel } from "./frame/CheckEmailPanel.tsx";
import { LeftLinkNote } from "./frame/LeftLinkNote.tsx";
import { SsoButtons } from "./providers/SsoButtons.tsx";
import { EmailInUsePanel } from "./signup/EmailInUsePanel.tsx";
import { InviteCodeDialog } from "./signup/InviteCodeDialog.tsx";
import { RegisterForm } from "./signup/RegisterForm.tsx";
import { SignupFailure } from "./signup/SignupFailure.tsx";
import { signupOffersToken, useSignupAvailability, useSignupEmailStore } from "./signup/signupState.ts";
import { useSignUp } from "./signup/useSignUp.ts";

/** Creates an account. The server's answer to the probe decides what the form asks for. */
export function RegisterPage() {
  const availability = useSignupAvailability();
  const signUp = useSignUp();
  const { email, resend } = useSignupEmailStore();
  const { emailInUse, inviteCode } = signUp;

  // Compared with `false` on purpose: `undefined` means the answer hasn't come yet, and a plain
  // falsy test would show the closed screen while waiting.
  if (availability === false) return <ClosedScreen />;
  // Wins over the sent-mail screen when both states are set.
  if (emailInUse) {
    return (
      <RegisterLayout>
        <EmailInUsePanel {...emailInUse} password={signUp.values.password} onDifferentEmail={signUp.cancel} />
      </RegisterLayout>
    );
  }
  // Both are needed, as the panel names the address and its button calls `resend`. With either
  // missing, the form shows.
  if (email && resend) {
    return (
      <RegisterLayout>
        <CheckEmailPanel
          testId="register-email-sent"
          line={<RichText textKey="auth.register.sentLine" tags={{ b: <b /> }} values={{ email }} escapeValues />}
          onResend={resend}
          onChangeEmail={signUp.cancel}
        />
      </RegisterLayout>
    );
  }

  // Stands below the early returns, so it must not turn into a hook. When true, the provider
  // buttons stay disabled until the code is accepted and not empty; when false, they ignore the
  // code and get `undefined` for it.
  const needsCode = signupOffersToken();
  const footer = (
    <>
      {translate("auth.register.haveAccount")} <Link to="/login">{translate("auth.login.title")}</Link>
    </>
  );
  return (
    <RegisterLayout footer={footer} steady>
      <RegisterHead />
      <LeftLinkNote purpose="signUp" onItsForm />
      <SignupFailure />
      {availability !== undefined && (
        <>
          <RegisterForm signUp={signUp} />
          <SsoButtons
            disabled={signUp.busy || (needsCode && !(inviteCode.accepted && inviteCode.text))}
            inviteCode={needsCode ? inviteCode.text : undefined}
          />
          {needsCode && !inviteCode.accepted && (
            <InviteCodeDialog code={inviteCode.text} error={inviteCode.error} onAccept={signUp.acceptInviteCode} />
          )}
        </>
      )}
    </RegisterLayout>
  );
}

/**
 * Each screen of the page goes through this frame, so `register-page` is found whichever one
 * shows.
 */
function RegisterLayout(props: { children: ReactNode; footer?: ReactNode; steady?: boolean }) {
  return <AuthLayout testId="register-page" {...props} />;
}

function RegisterHead() {
  const wide = useWideLayout();
  return (
    <>
      {!wide && (
        <h1>
          <AppLogo size={40} />
          <span className="sr-only">wyndlark</span>
        </h1>
      )}
      <AuthTitle title={translate("auth.register.title")} />
    </>
  );
}

/**
 * Passes no footer, so the link in its body is what leads on to signing in.
 */
function ClosedScreen() {
  return (
    <RegisterLayout>
      <div className="grid justify-items-center gap-3 text-center" data-testid="registration-closed">
        <AppLogo size={40} />
        <h2 className="type-title">{translate("auth.register.closedTitle")}</h2>
        <p className="mb-3 text-dimmed">{translate("auth.register.closedBody")}</p>
        <Link to="/login" className="wide-button">
          {translate("auth.backToSignIn")}
        </Link>
      </div>
    </RegisterLayout>
  );
}
