/*
 * Runs a log-in with a password from the request to the session. A success goes to completeSignin,
 * which decides whether the session is still wanted; a failure is classified and becomes an error,
 * a countdown or a hint at other ways to sign in. Each try gets its own check from useLatest,
 * asked again after each wait on the failure path.
 */
import { useState } from "react";
import { useNavigate } from "react-router";
import { HOMESERVER_BASE_URL } from "../../app/session/homeserver.ts";
import { usePasswordCheckStore } from "../../app/session/passwordCheck/passwordCheckStore.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { loginWithPassword } from "../../app/session/signIn/login.ts";
import { useLatest } from "../../app/waiting/useLatest.ts";
import { beginSignin, completeSignin } from "../completeSignin.ts";
import { lookUpSigninMethods } from "../otherDevice/signinService.ts";
import { classifyLoginError, type LoginErrorInfo } from "./loginErrors.ts";
import type { SigninMethod } from "./signinMethods.ts";
import { useRetryCountdown } from "./useRetryCountdown.ts";

interface EmailLogin {
  busy: boolean;
  error?: LoginErrorInfo;
  /** How the account signs in, when that isn't by password. */
  otherMethods?: SigninMethod[];
  /** Until the server takes another try. */
  secondsLeft: number;
  submit(user: string, password: string): Promise<void>;
  cancel(): void;
}

/** Signing in with a password. Only the latest try has an effect, and none once its form is left. */
export function useEmailLogin(): EmailLogin {
  const navigate = useNavigate();
  const attempts = useLatest();
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<LoginErrorInfo>();
  const [otherMethods, setOtherMethods] = useState<SigninMethod[]>();
  const countdown = useRetryCountdown();
  const { secondsLeft } = countdown;

  async function submit(user: string, password: string) {
    if (secondsLeft > 0) return;
    const isLatest = attempts.begin();
    // Has to come before the request: it notes the token kept now, so that one which appears
    // during the wait is recognised as somebody else's log-in.
    const attempt = beginSignin(isLatest);
    setError(undefined);
    setOtherMethods(undefined);
    setBusy(true);
    useSessionStore.getState().setSignedOutNotice(null);
    try {
      const credentials = await loginWithPassword(HOMESERVER_BASE_URL, user.trim(), password);
      // Handed over as a step, so the password is stored only if the session is accepted, and
      // before the routes change.
      const beforeSession = () => usePasswordCheckStore.getState().setPreProvidedPassword(password);
      completeSignin(attempt, { ...credentials, homeserver: HOMESERVER_BASE_URL }, { beforeSession, navigate });
    } catch (failure) {
      if (!isLatest()) return;
      const reason = classifyLoginError(failure);
      setError(reason);
      setBusy(false);
      if (reason.kind === "rate-limited") countdown.start(reason.retryAfterMs);
      // The methods are looked up by address, so a refused username without an @ ends here.
      if (reason.kind !== "credentials" || !user.includes("@")) return;
      const methods = await lookUpSigninMethods(user);
      // The lookup took time, so the try may be outdated. An answer of just "google" is shown;
      // "google" with "password" isn't, since then the password itself was wrong.
      if (isLatest() && methods?.length && !methods.includes("password")) setOtherMethods(methods);
    }
  }

  // The request isn't aborted. If it still succeeds, completeSignin finds it unwanted and doesn't
  // open its session.
  function cancel() {
    attempts.drop();
    setBusy(false);
  }

  // The error stays in the state and is only hidden: with 12 seconds left it shows, at 0 it
  // doesn't.
  const waitIsOver = error?.kind === "rate-limited" && secondsLeft === 0;
  return { busy, error: waitIsOver ? undefined : error, otherMethods, secondsLeft, submit, cancel };
}
