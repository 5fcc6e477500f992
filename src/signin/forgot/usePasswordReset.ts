import { useState } from "react";
import { HOMESERVER_BASE_URL } from "../../app/session/homeserver.ts";
import { forgetLink } from "../../app/session/signIn/awaitedLink.ts";
import { resetPasswordByEmail } from "./passwordReset.ts";

interface NewPassword {
  email: string;
  newPassword: string;
  logoutDevices: boolean;
}

/** Of the whole page: an attempt that was left behind would still set its password when its mail is opened. */
let running: AbortController | undefined;

/**
 * One password reset at a time, as a view follows it. It outlives the view: the user leaves to read the e-mail,
 * and the password is set as soon as they open the link.
 */
export function usePasswordReset() {
  const [busy, setBusy] = useState(false);
  const [resend, setResend] = useState<() => Promise<unknown>>();

  /** Tells whether the password is set; false after a cancel. */
  async function reset(request: NewPassword): Promise<boolean> {
    running?.abort();
    const attempt = new AbortController();
    const { signal } = attempt;
    running = attempt;
    setBusy(true);
    try {
      const onWaiting = (sendAgain: () => Promise<unknown>) => {
        if (!signal.aborted) setResend(() => sendAgain);
      };
      await resetPasswordByEmail({ ...request, homeserver: HOMESERVER_BASE_URL, signal, onWaiting });
    } catch (error) {
      if (!signal.aborted) throw error;
    } finally {
      if (!signal.aborted) finish();
    }
    return !signal.aborted;
  }

  function finish() {
    forgetLink("newPassword");
    setResend(undefined);
    setBusy(false);
  }

  function cancel() {
    running?.abort();
    finish();
  }

  return { busy, resend, reset, cancel };
}
