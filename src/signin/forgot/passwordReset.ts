import { isPassingFailure } from "../../app/errors/isPassingFailure.ts";
import { readAuthDemand } from "../../app/session/passwordCheck/authDemand.ts";
import { sendLink } from "../../app/session/signIn/awaitedLink.ts";
import { EMAIL_IDENTITY_STAGE } from "../../app/session/signIn/registrationStages.ts";
import { createRequestClient } from "../../app/session/signIn/requestClient.ts";
import { pause } from "../../app/waiting/pause.ts";

const PASSWORD_RESET_POLL_MS = 3000;

interface PasswordResetRequest {
  homeserver: string;
  email: string;
  newPassword: string;
  signal: AbortSignal;
  /** Called while the link isn't opened, with the function that sends it again. */
  onWaiting: (sendAgain: () => Promise<void>) => void;
  logoutDevices?: boolean;
}

/** Sets a new password once its owner has opened the link in an e-mail, however long that takes. */
export async function resetPasswordByEmail(request: PasswordResetRequest): Promise<void> {
  const { homeserver, email, newPassword, signal, onWaiting, logoutDevices = true } = request;
  const client = await createRequestClient({ baseUrl: homeserver });
  const throwIfCancelled = () => {
    if (signal.aborted) throw new Error("Password reset cancelled");
  };
  const { proof, sendAgain } = await sendLink(client, "newPassword", { email });
  throwIfCancelled();

  let session: string | undefined;
  for (;;) {
    try {
      const answer = { type: EMAIL_IDENTITY_STAGE, threepid_creds: proof, session };
      await client.setPassword(answer, newPassword, logoutDevices);
      return;
    } catch (error) {
      const demand = readAuthDemand(error);
      // The user leaves the app to read the e-mail, and a suspended page loses its requests.
      if (!demand?.flows && !isPassingFailure(error)) throw error;
      session = demand?.session ?? session;
    }
    onWaiting(sendAgain);
    await pause(PASSWORD_RESET_POLL_MS);
    throwIfCancelled();
  }
}
