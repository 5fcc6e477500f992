import { useEffect, useState } from "react";
import { create } from "zustand";
import { HOMESERVER_BASE_URL } from "../../app/session/homeserver.ts";
import { forgetLink } from "../../app/session/signIn/awaitedLink.ts";
import { EMAIL_IDENTITY_STAGE, REGISTRATION_TOKEN_STAGE } from "../../app/session/signIn/registrationStages.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { AUTH_PROBE_TIMEOUT_MS, fetchJsonWithTimeout } from "../fetchJsonWithTimeout.ts";

/** True: open. False: closed. Null: the server's answer tells neither. */
type SignupAvailability = boolean | null;

let signupProbe: Promise<SignupAvailability> | undefined;
let signupHasTokenStage = false;
let signupHasEmailStage = false;

/** Whether signing up asks for an invite code, as far as is known now. */
export const signupOffersToken = (): boolean => signupHasTokenStage;
export const signupOffersEmail = (): boolean => signupHasEmailStage;

/** For when the server turns out to want a code although the probe couldn't tell. */
export function noteInviteCodeNeeded(): void {
  signupHasTokenStage = true;
}

/** Asks the server once per page whether people can sign up here, and with what. Never fails. */
function probeSignup(baseUrl = HOMESERVER_BASE_URL): Promise<SignupAvailability> {
  signupProbe ??= askForSignup(baseUrl);
  return signupProbe;
}

async function askForSignup(baseUrl: string): Promise<SignupAvailability> {
  try {
    const { status, body } = await fetchJsonWithTimeout(
      `${baseUrl}/_matrix/client/v3/register`,
      { method: "POST", headers: { "Content-Type": "application/json" }, body: "{}" },
      AUTH_PROBE_TIMEOUT_MS,
    );
    if (status === 401) {
      const stages = stagesOf(body.flows);
      signupHasTokenStage = stages.has(REGISTRATION_TOKEN_STAGE);
      signupHasEmailStage = stages.has(EMAIL_IDENTITY_STAGE);
      return true;
    }
    return status === 403 || body.errcode === "M_FORBIDDEN" ? false : null;
  } catch {
    // The next visitor of the screen asks anew.
    signupProbe = undefined;
    return null;
  }
}

function stagesOf(flows: unknown): Set<unknown> {
  const known = Array.isArray(flows) ? flows.filter(isRecord) : [];
  return new Set(known.flatMap((flow): unknown[] => (Array.isArray(flow.stages) ? flow.stages : [])));
}

/** Undefined while the answer isn't there yet. */
export function useSignupAvailability(): SignupAvailability | undefined {
  const [availability, setAvailability] = useState<SignupAvailability>();
  useEffect(() => {
    let shown = true;
    void probeSignup().then((result) => shown && setAvailability(result));
    return () => {
      shown = false;
    };
  }, []);
  return availability;
}

interface SignupEmail {
  /** The address of a sign-up that waits for the link in its e-mail. */
  email: string | null;
  resend: (() => Promise<unknown>) | null;
  /** Why a sign-up failed after its form was left. */
  failure: string | null;
}

const NOTHING_WAITS: SignupEmail = { email: null, resend: null, failure: null };

export const useSignupEmailStore = create<SignupEmail>(() => NOTHING_WAITS);

let currentSignupAbort: AbortController | undefined;

/** Makes this the one running sign-up: an earlier one that still waits for its e-mail ends. */
export function beginSignup(): AbortController {
  stopWaiting();
  currentSignupAbort = new AbortController();
  return currentSignupAbort;
}

export function endSignup(signup: AbortController): void {
  if (currentSignupAbort === signup) cancelSignupEmailStep();
}

export function cancelSignupEmailStep(): void {
  stopWaiting();
  forgetLink("signUp");
}

function stopWaiting(): void {
  currentSignupAbort?.abort();
  currentSignupAbort = undefined;
  useSignupEmailStore.setState(NOTHING_WAITS);
}
