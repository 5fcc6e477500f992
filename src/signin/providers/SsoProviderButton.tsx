/*
 * Sends the user to one provider, either straight away or, with an invite code, after asking the
 * server about the code and the sign-up page. The button is busy from the start of those checks,
 * and stays so while the browser leaves, until a refusal, a return to the page or the timer frees
 * it. A refusal shows as an alert below the button.
 */
import { useEffect, useState } from "react";
import { signupPageUrl } from "../../app/links/links.ts";
import { HOMESERVER_BASE_URL } from "../../app/session/homeserver.ts";
import type { SsoProvider } from "../../app/session/signIn/accountMemory.ts";
import { AuthButton } from "../../app/ui/auth/AuthButton.tsx";
import { translate } from "../../text/translate.ts";
import { hasSignupPage, isInviteCodeValid } from "../signup/inviteCode.ts";
import { leaveForProvider } from "./leaveForProvider.ts";
import { ProviderMark } from "./ProviderMark.tsx";
import { SSO_PROVIDER_LABELS } from "./ssoProviders.ts";

/** After this time the page has surely not left for the provider. */
const LEAVING_MS = 10_000;

interface SsoProviderButtonProps {
  provider: SsoProvider;
  disabled?: boolean;
  inviteCode?: string;
}

export function SsoProviderButton({ provider, disabled = false, inviteCode }: SsoProviderButtonProps) {
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState("");
  const label = SSO_PROVIDER_LABELS[provider];

  useEffect(() => {
    if (!busy) return undefined;
    // The user may come back from the provider to this very page.
    const free = () => {
      if (document.visibilityState === "visible") setBusy(false);
    };
    const timer = setTimeout(() => setBusy(false), LEAVING_MS);
    document.addEventListener("visibilitychange", free);
    // A page restored from the browser's back/forward cache keeps its state, busy included, and
    // pageshow is the event that tells of it.
    addEventListener("pageshow", free);
    return () => {
      clearTimeout(timer);
      document.removeEventListener("visibilitychange", free);
      removeEventListener("pageshow", free);
    };
  }, [busy]);

  async function signUpWithCode(code: string) {
    setBusy(true);
    const refusal = await refusalOf(code);
    // Busy stays set on this path, since the script runs on until the browser has really left. The
    // address given here replaces the plain sign-in redirect that leaveForProvider would use.
    if (!refusal) return leaveForProvider(provider, signupPageUrl(HOMESERVER_BASE_URL, code, provider));
    setBusy(false);
    setError(refusal);
  }

  // Resolves to the text to show, or to undefined when nothing stands in the way.
  async function refusalOf(code: string): Promise<string | undefined> {
    // A failed request and an unreadable answer both become undefined here, which must not be
    // taken for a used-up code: undefined gives startFailed, false gives inviteUsedUp.
    const valid = await isInviteCodeValid(code).catch(() => undefined);
    if (valid === undefined) return translate("auth.sso.startFailed", { provider: label });
    if (!valid) return translate("auth.sso.inviteUsedUp");
    // hasSignupPage says no on a 404 alone, so a failed request here doesn't hold the user back.
    return (await hasSignupPage(provider)) ? undefined : translate("shared.errors.notOffered");
  }

  function start() {
    setError("");
    if (inviteCode) void signUpWithCode(inviteCode);
    else leaveForProvider(provider);
  }

  return (
    <>
      <AuthButton tone="secondary" disabled={disabled || busy} onClick={start} data-testid={`button-sso-${provider}`}>
        <ProviderMark provider={provider} />
        {translate("auth.continueWith", { provider: label })}
      </AuthButton>
      {error && (
        <p role="alert" className="text-center type-note text-danger" data-testid={`text-${provider}-error`}>
          {error}
        </p>
      )}
    </>
  );
}
