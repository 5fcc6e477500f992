/*
 * Shows the entry page of signing in: first what the user should know from before, then the
 * providers, e-mail and the phone. The notes come from shared stores and kept links, so they
 * appear whichever way the user got here. Nothing signs in on this page directly except through
 * the provider buttons; the other ways lead to pages of their own.
 */
import { Mail, MonitorSmartphone } from "lucide-react";
import { Link, useNavigate } from "react-router";
import { accountDeletedNotice } from "../../app/session/ending/endSession.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { AuthAlert } from "../../app/ui/auth/AuthAlert.tsx";
import { BrandHeader } from "../../app/ui/auth/BrandHeader.tsx";
import { ChoiceButton } from "../../app/ui/auth/ChoiceButton.tsx";
import { useWideLayout } from "../../app/ui/auth/useWideLayout.ts";
import { classNames } from "../../app/ui/classNames.ts";
import { translate } from "../../text/translate.ts";
import { AuthTitle } from "../frame/AuthTitle.tsx";
import { LeftLinkNote } from "../frame/LeftLinkNote.tsx";
import { SsoButtons } from "../providers/SsoButtons.tsx";
import { SignupFailure } from "../signup/SignupFailure.tsx";
import { useSignupEmailStore } from "../signup/signupState.ts";

/** The ways to sign in. */
export function LoginChoices() {
  const wide = useWideLayout();
  const navigate = useNavigate();
  // An address here means that a sign-up still waits for its e-mail; completeSignin ends that wait
  // when a log-in succeeds.
  const signupEmail = useSignupEmailStore((state) => state.email);
  const notice = useSessionStore((state) => state.signedOutNotice);
  // The store keeps just the notice's text, not its kind, so a deleted account is recognised by
  // comparing texts. Any other notice gets the general signed-out title.
  const deleted = notice === accountDeletedNotice();
  const noteClass = wide ? "" : "text-center";
  // The notice stays while the user looks around: it's cleared when a password is submitted or a
  // session begins.
  return (
    <>
      {wide ? (
        <AuthTitle title={translate("auth.login.title")} subtitle={translate("auth.login.welcomeBack")} />
      ) : (
        <BrandHeader />
      )}
      {signupEmail && (
        <p role="status" className={classNames("mb-2 text-dimmed wrap-anywhere", noteClass)}>
          {translate("auth.login.pendingSignUp", { email: signupEmail })}
        </p>
      )}
      <LeftLinkNote purpose="signUp" className={noteClass} />
      <LeftLinkNote purpose="newPassword" className={noteClass} />
      <SignupFailure />
      {notice && (
        <AuthAlert title={translate(deleted ? "auth.login.accountDeleted" : "auth.login.signedOut")}>
          {notice}
        </AuthAlert>
      )}
      <SsoButtons divider={false} roomOnTop />
      <div className="ways">
        <Link to="/login/email" className="wide-button secondary">
          <Mail className="icon s16" aria-hidden />
          {translate("auth.login.continueWithEmail")}
        </Link>
      </div>
      <i className="short-rule" />
      <ChoiceButton
        icon={MonitorSmartphone}
        title={translate("auth.login.withPhone")}
        hint={translate("auth.login.withPhoneHint")}
        onClick={() => void navigate("/login/phone")}
      />
    </>
  );
}
