/*
 * Offers the ways into the account that already exists. With a password among its methods there
 * are links to log in and to reset it; without one, a button adds the password just typed, by way
 * of the password reset and its e-mail. As soon as usePasswordReset hands out a resend function,
 * the panel gives way to the one that waits for the link. A finished reset leads on to the log-in
 * page with the address passed along.
 */
import { useState } from "react";
import { Link, useNavigate } from "react-router";
import { AuthAlert } from "../../app/ui/auth/AuthAlert.tsx";
import { AuthButton } from "../../app/ui/auth/AuthButton.tsx";
import { useLatest } from "../../app/waiting/useLatest.ts";
import { RichText } from "../../text/RichText.tsx";
import { translate } from "../../text/translate.ts";
import { usePasswordReset } from "../forgot/usePasswordReset.ts";
import { CheckEmailPanel } from "../frame/CheckEmailPanel.tsx";
import { formatSignInMethods, type SigninMethod, withoutPasswordMethod } from "../login/signinMethods.ts";
import { SsoButtons } from "../providers/SsoButtons.tsx";

interface EmailInUsePanelProps {
  email: string;
  /** Typed into the sign-up form. */
  password: string;
  /**
   * Decides what shows: ["password", "google"] brings the log-in and forgotten-password links,
   * while ["google"] has neither and gets the button for addPassword instead.
   */
  methods: SigninMethod[];
  onDifferentEmail: () => void;
}

/** Tells somebody who signs up with an address that has an account how that account signs in. */
export function EmailInUsePanel({ email, password, methods, onDifferentEmail }: EmailInUsePanelProps) {
  const navigate = useNavigate();
  const [error, setError] = useState("");
  const attempts = useLatest();
  const { busy, resend, reset, cancel } = usePasswordReset();
  const hasPassword = methods.includes("password");

  /** The link in the e-mail may be opened long after the user has left for the sign-in page. */
  async function addPassword() {
    // Taken before the wait, so that the check after it can tell whether this attempt still
    // counts.
    const isShown = attempts.begin();
    setError("");
    try {
      // The password is new to the account rather than a replacement for a lost one, and the reset
      // is told not to log out devices.
      const added = await reset({ email, newPassword: password, logoutDevices: false });
      // Without a truthy result the panel stays as it is and shows no error; the failure text is
      // for a reset that throws.
      if (added && isShown()) void navigate("/login/email", { state: { email, passwordAdded: true } });
    } catch {
      setError(translate("auth.forgot.failed"));
    }
  }

  // This has to come before the normal view, because reset is still pending in addPassword while
  // the user waits for the e-mail.
  if (resend) {
    return (
      <CheckEmailPanel
        testId="email-in-use-sent"
        line={<RichText textKey="auth.used.addSentLine" tags={{ b: <b /> }} values={{ email }} escapeValues />}
        onResend={resend}
        onChangeEmail={() => {
          // The reset is called off before the parent takes over, as onDifferentEmail carries no
          // word of it.
          cancel();
          onDifferentEmail();
        }}
      />
    );
  }
  return (
    <div className="grid gap-3" data-testid="email-in-use">
      <header className="entry-title">
        <h2>{translate("auth.used.title")}</h2>
        <p className="wrap-anywhere">
          <RichText
            textKey="auth.used.signsInWith"
            tags={{ b: <b /> }}
            values={{ email, way: formatSignInMethods(methods) }}
            escapeValues
          />
        </p>
      </header>
      {hasPassword && (
        <Link to="/login/email" state={{ email }} className="wide-button">
          {translate("auth.login.title")}
        </Link>
      )}
      <SsoButtons divider={false} only={withoutPasswordMethod(methods)} />
      {error && <AuthAlert>{error}</AuthAlert>}
      {hasPassword ? (
        <Link to="/login/forgot" state={{ email }} className="justify-self-center type-label">
          {translate("auth.login.forgotPassword")}
        </Link>
      ) : (
        <AuthButton tone="secondary" busy={busy} onClick={() => void addPassword()}>
          {translate("auth.used.useEmailInstead")}
        </AuthButton>
      )}
    </div>
  );
}
