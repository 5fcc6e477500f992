/*
 * Trades the one-time token in the page's address for credentials and hands them to the shared
 * completion of a sign-in. The exchange starts in an effect after mounting; meanwhile a waiting
 * state shows, and a missing token or a failed exchange shows a way to try again. The page and the
 * exchange hook share one `Latest` object, by which cancelling makes the running attempt outdated.
 */
import { useEffect, useRef, useState } from "react";
import { Link, useNavigate, useSearchParams } from "react-router";
import { HOMESERVER_BASE_URL } from "../app/session/homeserver.ts";
import { rememberSsoAccount, startedSsoProvider, takeAwaitedSso } from "../app/session/signIn/accountMemory.ts";
import { loginWithToken, type SessionCredentials } from "../app/session/signIn/login.ts";
import { AuthAlert } from "../app/ui/auth/AuthAlert.tsx";
import { AuthButton } from "../app/ui/auth/AuthButton.tsx";
import { AuthLayout } from "../app/ui/auth/AuthLayout.tsx";
import { BrandHeader } from "../app/ui/auth/BrandHeader.tsx";
import { useWideLayout } from "../app/ui/auth/useWideLayout.ts";
import type { Latest } from "../app/waiting/latest.ts";
import { useLatest } from "../app/waiting/useLatest.ts";
import { translate } from "../text/translate.ts";
import { beginSignin, completeSignin } from "./completeSignin.ts";
import { SlowNote } from "./frame/SlowNote.tsx";
import { leaveForProvider } from "./providers/leaveForProvider.ts";
import { ProviderMark } from "./providers/ProviderMark.tsx";
import { SSO_PROVIDER_LABELS } from "./providers/ssoProviders.ts";

/** Where a provider sends the user back to, with a token for one log-in. */
export function SsoCallbackPage() {
  const wide = useWideLayout();
  const navigate = useNavigate();
  const exchanges = useLatest();
  // Comes from what this device remembered when the user left, since the page reads nothing but
  // the token from its address.
  const provider = startedSsoProvider();
  const label = SSO_PROVIDER_LABELS[provider];
  const failed = useTokenExchange(exchanges);

  // The request isn't aborted, only its outcome is disowned, so dropping comes before leaving.
  // `replace` takes the address with the token out of the history, so that Back doesn't return to
  // it.
  function cancel() {
    exchanges.drop();
    void navigate("/login", { replace: true });
  }

  return (
    <AuthLayout testId="sso-callback-page">
      {!wide && <BrandHeader />}
      {failed ? (
        <>
          <AuthAlert title={translate("auth.sso.didntFinish", { provider: label })}>
            {translate("auth.sso.didntFinishBody")}
          </AuthAlert>
          <AuthButton onClick={() => leaveForProvider(provider)}>
            {translate("auth.sso.tryAgain", { provider: label })}
          </AuthButton>
          <Link to="/login" className="wide-button secondary">
            {translate("auth.backToSignIn")}
          </Link>
        </>
      ) : (
        <>
          <div role="status" className="grid justify-items-center gap-4">
            {provider === "google" && <ProviderMark provider={provider} size={24} />}
            {translate("auth.sso.finishing", { provider: label })}
            <div className="endless track w-full" aria-hidden="true">
              <i />
            </div>
          </div>
          <SlowNote waiting onCancel={cancel} />
        </>
      )}
    </AuthLayout>
  );
}

/** Signs in with the token of the page's address. Tells whether that failed. */
function useTokenExchange(exchanges: Latest): boolean {
  const token = useSearchParams()[0].get("loginToken");
  const navigate = useNavigate();
  // Holds the token that failed and not a mere flag: if "a" failed and the address then brings
  // "b", the two differ and the page waits again.
  const [failedToken, setFailedToken] = useState<string>();
  // A ref, because marking a token as tried must not render again and must outlast a repeated run
  // of the effect.
  const triedToken = useRef<string>(undefined);

  useEffect(() => {
    // A token works once: this effect may run again with the same one.
    if (!token || triedToken.current === token) return;
    // Set before anything asynchronous starts, as a second run can come long before the reply
    // does.
    triedToken.current = token;
    const isLatest = exchanges.begin();
    const attempt = beginSignin(isLatest);
    exchange(token)
      .then((credentials) => {
        // Runs when the completion calls it, so nothing is remembered for an exchange that failed.
        const beforeSession = () => rememberSsoAccount(credentials.userId, startedSsoProvider());
        completeSignin(attempt, { ...credentials, homeserver: HOMESERVER_BASE_URL }, { beforeSession, navigate });
      })
      .catch((error: unknown) => {
        console.error("[SSO Callback] Error:", error);
        // An attempt that was cancelled or overtaken is still logged, but doesn't change the page.
        if (isLatest()) setFailedToken(token);
      });
  }, [token, exchanges, navigate]);

  // Without a token there is nothing to wait for, so this is a failure from the first render on.
  return !token || failedToken === token;
}

async function exchange(token: string): Promise<SessionCredentials> {
  // Comes before the token is sent: a link with a token, opened where no provider sign-in was
  // begun, stops here. As the function is async, the throw arrives in the same `catch` as a
  // refused log-in.
  if (!takeAwaitedSso()) throw new Error("Nobody on this device was signing in through a provider");
  console.info("[SSO Callback] Processing login token...");
  const credentials = await loginWithToken(HOMESERVER_BASE_URL, token);
  console.info("[SSO Callback] Login successful:", credentials.userId);
  return credentials;
}
