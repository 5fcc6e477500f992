import { isPassingFailure } from "../../app/errors/isPassingFailure.ts";
import { readAuthDemand } from "../../app/session/passwordCheck/authDemand.ts";
import { withEmailTimeoutRetry } from "../../app/session/signIn/emailTimeout.ts";
import { EMAIL_IDENTITY_STAGE } from "../../app/session/signIn/registrationStages.ts";
import { createRequestClient } from "../../app/session/signIn/requestClient.ts";
import { pause } from "../../app/waiting/pause.ts";

const PASSWORD_RESET_POLL_MS = 3000;

interface PasswordResetRequest {
  homeserver: string;
  email: string;
  newPassword: string;
  signal: AbortSignal;
  /** The e-mail is on its way; the given function sends it again. */
  onSent: (resend: () => Promise<unknown>) => void;
  logoutDevices?: boolean;
}

/** Sets a new password once its owner has opened the link in an e-mail, however long that takes. */
export async function resetPasswordByEmail(request: PasswordResetRequest): Promise<void> {
  const { homeserver, email, newPassword, signal, onSent, logoutDevices = true } = request;
  const client = await createRequestClient({ baseUrl: homeserver });
  const clientSecret = client.generateClientSecret();
  let attempt = 0;
  const send = () =>
    withEmailTimeoutRetry(() => {
      attempt += 1;
      return client.requestPasswordEmailToken(email, clientSecret, attempt);
    });
  const throwIfCancelled = () => {
    if (signal.aborted) throw new Error("Password reset cancelled");
  };
  const { sid } = await send();
  throwIfCancelled();
  onSent(send);

  let session: string | undefined;
  for (;;) {
    try {
      const proof = { type: EMAIL_IDENTITY_STAGE, threepid_creds: { sid, client_secret: clientSecret }, session };
      await client.setPassword(proof, newPassword, logoutDevices);
      return;
    } catch (error) {
      const demand = readAuthDemand(error);
      // The user leaves the app to read the e-mail, and a suspended page loses its requests.
      if (!demand?.flows && !isPassingFailure(error)) throw error;
      session = demand?.session ?? session;
    }
    await pause(PASSWORD_RESET_POLL_MS);
    throwIfCancelled();
  }
}
