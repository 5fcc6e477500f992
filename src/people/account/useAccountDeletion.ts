import type { AuthDict } from "matrix-js-sdk";
import { useEffect, useRef, useState } from "react";
import { deleteAccount } from "../../app/session/ending/endSession.ts";
import {
  clearDeleteConfirmation,
  type DeleteConfirmation,
  isWrongPasswordError,
  openSsoFallback,
  readDeleteConfirmation,
  saveDeleteConfirmation,
  uiaSessionOf,
} from "../../app/session/passwordCheck/deleteConfirmation.ts";
import { passwordAnswer, settleToPair } from "../../app/session/passwordCheck/passwordCheck.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { ssoProviderOf } from "../../app/session/signIn/accountMemory.ts";
import { oneAfterAnother } from "../../app/waiting/oneAfterAnother.ts";
import { SSO_PROVIDER_LABELS } from "../../signin/providers/ssoProviders.ts";
import { translate } from "../../text/translate.ts";

export type Provider = DeleteConfirmation["provider"];

export const providerLabel = (provider: Provider): string =>
  provider === "either" ? translate("settings.deleteAccount.googleOrApple") : SSO_PROVIDER_LABELS[provider];

const inTurn = oneAfterAnother();

/** Gives the failure; nothing when the account is gone, and with it the session. */
async function tryToDelete(auth?: AuthDict): Promise<unknown> {
  const [failure] = await settleToPair(inTurn("account", () => deleteAccount(auth)));
  if (!failure) clearDeleteConfirmation();
  return failure;
}

/** The deletion of the account: by its password, or, where there is a `provider`, confirmed on that one's page. */
export function useAccountDeletion(userId: string) {
  const [saved] = useState(() => readDeleteConfirmation(userId));
  const [provider, setProvider] = useState(() => ssoProviderOf(userId) ?? saved?.provider);
  const [session, setSession] = useState(saved?.session);
  const [starting, setStarting] = useState(false);
  const [deleting, setDeleting] = useState(false);
  const [error, setError] = useState("");
  const shown = useRef(false);
  useEffect(() => {
    shown.current = true;
    return () => void (shown.current = false);
  }, []);
  useFinishOnReturn(session, session === saved?.session);

  /** Gives the session that the provider is to confirm. */
  async function askForSession(by: Provider): Promise<string | undefined> {
    const failure = await tryToDelete();
    const asked = uiaSessionOf(failure);
    setStarting(false);
    // Who has left the page meanwhile has called the deletion off.
    if (!failure || !shown.current) return undefined;
    if (asked) {
      setSession(asked);
      saveDeleteConfirmation(userId, { session: asked, provider: by });
    } else {
      console.error("[DeleteAccount] Couldn't start the confirmation:", failure);
      setError(translate("settings.deleteAccount.unreachable", { provider: providerLabel(by) }));
    }
    return asked;
  }

  function openProvider(): void {
    if (!provider || starting) return;
    setStarting(true);
    setError("");
    void openSsoFallback(askForSession(provider));
  }

  async function submit(password: string): Promise<void> {
    if (deleting) return;
    if (provider && !session) return openProvider();
    setDeleting(true);
    setError("");
    const failure = await tryToDelete(provider ? { session } : passwordAnswer(userId, password, undefined));
    if (!failure) return;
    setDeleting(false);
    setError(failureText(failure, provider));
  }

  function switchToProvider(): void {
    setProvider("either");
    setError("");
  }

  const clearError = () => setError("");
  return {
    provider,
    waits: Boolean(session),
    starting,
    deleting,
    error,
    clearError,
    openProvider,
    switchToProvider,
    submit,
  };
}

function failureText(failure: unknown, provider: Provider | undefined): string {
  if (provider && uiaSessionOf(failure)) {
    return translate("settings.deleteAccount.notConfirmed", { provider: providerLabel(provider) });
  }
  if (isWrongPasswordError(failure)) return translate("settings.deleteAccount.wrongPassword");
  console.error("[DeleteAccount] Failed:", failure);
  return translate("settings.deleteAccount.failed");
}

/** Each return to the app may be the one from the provider's page. Until it is, the server refuses and nothing is said. */
function useFinishOnReturn(session: string | undefined, atOnce: boolean): void {
  const clientReady = useSessionStore((state) => state.clientReady);
  const trying = useRef(false);
  useEffect(() => {
    if (!session || !clientReady) return undefined;
    const finish = () => {
      if (trying.current || document.hidden) return;
      trying.current = true;
      void tryToDelete({ session }).then(() => (trying.current = false));
    };
    if (atOnce) finish();
    document.addEventListener("visibilitychange", finish);
    window.addEventListener("focus", finish);
    return () => {
      document.removeEventListener("visibilitychange", finish);
      window.removeEventListener("focus", finish);
    };
  }, [session, atOnce, clientReady]);
}
