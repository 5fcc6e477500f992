/*
 * Runs a sign-up from choosing a username to the finished sign-in, under one abort signal from
 * beginSignup. With an e-mail address, registration also gets a step that puts the resend function
 * into the store while the link is awaited.
 */
import { HOMESERVER_BASE_URL } from "../../app/session/homeserver.ts";
import { type EmailStep, registerAccount } from "../../app/session/signIn/register.ts";
import { beginSignin, completeSignin } from "../completeSignin.ts";
import { beginSignup, endSignup, useSignupEmailStore } from "./signupState.ts";
import { findFreeUsername } from "./usernameFromName.ts";

interface NewAccount {
  /** Without one it's made of the display name. */
  username?: string;
  displayName?: string;
  password: string;
  inviteCode?: string;
  email?: string;
}

/** Creates an account and signs in to it. A cancelled creation ends without effect or failure. */
export async function createAccount(account: NewAccount): Promise<void> {
  const { displayName, password, inviteCode, email } = account;
  const homeserver = HOMESERVER_BASE_URL;
  const signup = beginSignup();
  const attempt = beginSignin(() => !signup.signal.aborted);
  try {
    const username = account.username ?? (await findFreeUsername(homeserver, displayName ?? ""));
    // findFreeUsername isn't given the signal, so a cancellation during its search is caught here,
    // before an account is registered.
    if (signup.signal.aborted) return;
    const emailStep = email ? waitForLink(email, signup.signal) : undefined;
    const credentials = await registerAccount(homeserver, username, password, displayName, inviteCode, emailStep);
    completeSignin(attempt, { ...credentials, homeserver });
  } catch (error) {
    // After a cancellation an error is merely its consequence and is dropped.
    if (!signup.signal.aborted) throw error;
  } finally {
    endSignup(signup);
  }
}

function waitForLink(email: string, signal: AbortSignal): EmailStep {
  const onWaiting = (resend: () => Promise<void>) => {
    // Keeps a cancelled sign-up from writing its address into the store.
    if (!signal.aborted) useSignupEmailStore.setState({ email, resend });
  };
  return { email, signal, onWaiting };
}
