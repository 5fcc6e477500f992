import { translate } from "../../../text/translate.ts";
import { isPassingFailure } from "../../errors/isPassingFailure.ts";
import { pause } from "../../waiting/pause.ts";
import { repeatPassing } from "../../waiting/repeatPassing.ts";
import { setCurrentSessionUserId, whenLogInMayStart } from "../ending/deviceGate.ts";
import { readAuthDemand } from "../passwordCheck/authDemand.ts";
import { leftLink, type SentLink, sendLink } from "./awaitedLink.ts";
import { deviceDisplayName } from "./deviceName.ts";
import type { SessionCredentials } from "./login.ts";
import { EMAIL_IDENTITY_STAGE, REGISTRATION_TOKEN_STAGE } from "./registrationStages.ts";
import { createRequestClient } from "./requestClient.ts";

const EMAIL_POLL_MS = 3000;
const KNOWN_STAGES = ["m.login.dummy", EMAIL_IDENTITY_STAGE, REGISTRATION_TOKEN_STAGE];

/** How a sign-up confirms an e-mail address. */
export interface EmailStep {
  email: string;
  /** Ends the wait for the confirmation. */
  signal: AbortSignal;
  /** Called while the link isn't opened, with the function that sends it again. */
  onWaiting: (sendAgain: () => Promise<void>) => void;
}

interface StageAnswer {
  type: string;
  session?: string;
  token?: string;
  threepid_creds?: { sid: string; client_secret: string };
}

/** Creates an account, going through the steps that the server asks for, and gives its first session. */
export async function registerAccount(
  baseUrl: string,
  username: string,
  password: string,
  displayName?: string,
  registrationToken?: string,
  emailStep?: EmailStep,
): Promise<SessionCredentials> {
  const client = await createRequestClient({ baseUrl });
  await whenLogInMayStart();
  // No device ID: the keys in this browser can't be those of an account that doesn't exist yet.
  const account = { username, password, initial_device_display_name: deviceDisplayName() };

  let link: SentLink | undefined;
  async function answerStage(type: string, session: string | undefined, refusal?: unknown): Promise<StageAnswer> {
    if (type === REGISTRATION_TOKEN_STAGE) return { type, session, token: registrationToken };
    if (type !== EMAIL_IDENTITY_STAGE) return { type, session };
    if (!emailStep) throw refusal;
    link = await sendLink(client, "signUp", { email: emailStep.email, name: displayName, session });
    return { type, session, threepid_creds: link.proof };
  }
  const waitForLink =
    emailStep &&
    (async () => {
      if (link) emailStep.onWaiting(link.sendAgain);
      await pause(EMAIL_POLL_MS);
      if (emailStep.signal.aborted) throw new Error("Email step cancelled");
    });

  const left = leftLink("signUp");
  const begun = left && left.email === emailStep?.email && (await answerStage(EMAIL_IDENTITY_STAGE, left.session));
  const register = (auth?: StageAnswer) => client.registerRequest({ ...account, auth });
  const answer = await untilRegistered(register, answerStage, waitForLink, begun || undefined);
  if (!answer.access_token || !answer.device_id) throw new Error(translate("shared.account.noLoginAfterSignUp"));
  const credentials = { userId: answer.user_id, accessToken: answer.access_token, deviceId: answer.device_id };
  setCurrentSessionUserId(credentials.userId);
  if (displayName?.trim()) await setFirstDisplayName(baseUrl, credentials, displayName.trim());
  return credentials;
}

async function untilRegistered<Answer>(
  register: (auth?: StageAnswer) => Promise<Answer>,
  answerStage: (type: string, session: string | undefined, refusal: unknown) => Promise<StageAnswer>,
  waitForLink?: () => Promise<void>,
  begun?: StageAnswer,
): Promise<Answer> {
  let auth = begun;
  while (true) {
    try {
      // The answer alone may be lost. Asked again in this session, the server gives the account that it has made; in a
      // new one its name is taken, and its invite code used up.
      return await (auth ? repeatPassing(() => register(auth)) : register());
    } catch (error) {
      if (auth?.type === EMAIL_IDENTITY_STAGE && isUnconfirmed(error)) {
        await waitForLink?.();
        continue;
      }
      const demand = readAuthDemand(error);
      const stage = demand?.flows && nextStage(demand.flows, demand.completed, waitForLink !== undefined);
      if (!stage || stage === auth?.type || (auth && demand.errcode)) throw error;
      auth = await answerStage(stage, demand.session, error);
    }
  }
}

/**
 * The first step still open, of the first way that consists only of steps known here. Servers may leave the e-mail
 * address to the newcomer: one who gave it wants to sign in with it, so the way that confirms it comes first.
 */
export function nextStage(flows: string[][], completed: string[], withEmail: boolean): string | undefined {
  const known = flows.filter((stages) => stages.every((stage) => KNOWN_STAGES.includes(stage)));
  const flow = known.find((stages) => stages.includes(EMAIL_IDENTITY_STAGE) === withEmail) ?? known[0];
  return flow?.find((stage) => !completed.includes(stage));
}

/**
 * Whether to go on waiting for the link in the e-mail to be opened. People leave for their mail app meanwhile, and the
 * phone cuts this page off from the network: requests that never arrived, or met a busy server, say nothing.
 */
function isUnconfirmed(error: unknown): boolean {
  const demand = readAuthDemand(error);
  if (!demand) return isPassingFailure(error);
  return demand.flows !== undefined && !demand.completed.includes(EMAIL_IDENTITY_STAGE);
}

async function setFirstDisplayName(baseUrl: string, credentials: SessionCredentials, name: string): Promise<void> {
  try {
    const client = await createRequestClient({ baseUrl, ...credentials });
    await repeatPassing(() => client.setDisplayName(name));
  } catch (error) {
    console.error("[Register] Failed to set display name:", error);
  }
}
