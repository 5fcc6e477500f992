import type { AuthDict, UIAuthCallback } from "matrix-js-sdk";
import { translate } from "../../../text/translate.ts";
import { isPassingFailure } from "../../errors/isPassingFailure.ts";
import { type AuthDemand, readAuthDemand } from "./authDemand.ts";
import { usePasswordCheckStore } from "./passwordCheckStore.ts";

const PASSWORD_STAGE = "m.login.password";
const PROVIDER_STAGE = "m.login.sso";

const offers = (demand: AuthDemand, stage: string) => Boolean(demand.flows?.some((stages) => stages.includes(stage)));

/** An account without a password is confirmed on its provider's page; gives the session that waits for that. */
export function providerSessionOf(demand: AuthDemand): string | undefined {
  return !offers(demand, PASSWORD_STAGE) && offers(demand, PROVIDER_STAGE) ? demand.session : undefined;
}

export function passwordAnswer(userId: string, password: string, session: string | undefined): AuthDict {
  return { type: PASSWORD_STAGE, identifier: { type: "m.id.user", user: userId }, password, session };
}

/** The outcome as a pair of error and value, so that a refusal can be told from other failures without a throw. */
export async function settleToPair<Result>(
  promise: Promise<Result>,
): Promise<[error: unknown, result: undefined] | [error: undefined, result: Result]> {
  try {
    return [undefined, await promise];
  } catch (error) {
    return [error ?? new Error("Unknown failure"), undefined];
  }
}

/**
 * Answers the server's demand for the account's password: with the one typed at sign-in while it is remembered,
 * else by asking the user. Settles when the protected request went through, or for good didn't.
 */
export function withPasswordCheck(userId: string): UIAuthCallback<void> {
  return async (makeRequest) => {
    const { setPendingRequest, setPreProvidedPassword, setError } = usePasswordCheckStore.getState();
    console.info("[UIA] Starting UIA-protected action...");
    const [failure] = await settleToPair(makeRequest(null));
    if (!failure) {
      console.info("[UIA] Action succeeded without authentication");
      setPendingRequest(null);
      return;
    }
    console.info("[UIA] Action failed, checking if UIA required:", failure);
    const demand = readAuthDemand(failure);
    if (!demand) {
      console.error("[UIA] Non-UIA error:", failure);
      throw failure;
    }
    console.info("[UIA] UIA required, auth data:", { flows: demand.flows, session: demand.session });
    if (!offers(demand, PASSWORD_STAGE) && !providerSessionOf(demand)) {
      console.error("[UIA] Server does not support password authentication", demand.flows);
      throw new Error(translate("shared.passwordCheck.unsupported"));
    }

    const askUser = (authData: AuthDemand) =>
      new Promise<void>((resolve, reject) => {
        setPendingRequest({ authData, userId, makeRequest, resolve, reject });
      });
    const { preProvidedPassword } = usePasswordCheckStore.getState();
    if (!preProvidedPassword || providerSessionOf(demand)) return await askUser(demand);

    console.info("[UIA] Using pre-provided password from modal");
    setPreProvidedPassword(null);
    const [refusal] = await settleToPair(makeRequest(passwordAnswer(userId, preProvidedPassword, demand.session)));
    if (!refusal) {
      console.info("[UIA] Pre-provided password worked!");
      return;
    }
    console.error("[UIA] Pre-provided password failed:", refusal);
    const newDemand = readAuthDemand(refusal);
    const answer = askUser(newDemand ?? demand);
    // Only the server can say that a password is wrong; a lost connection says nothing about it.
    if (newDemand) setError(translate("shared.passwordCheck.wrongPassword"));
    return await answer;
  };
}

/** Sends the waiting request again, in case the provider has confirmed by now. Until it has, the request waits on. */
export async function askIfProviderConfirmed(): Promise<void> {
  const { pendingRequest: request, setPendingRequest } = usePasswordCheckStore.getState();
  if (!request) return;
  const [failure] = await settleToPair(request.makeRequest({ session: request.authData.session }));
  if (usePasswordCheckStore.getState().pendingRequest !== request) return;
  if (!failure) request.resolve();
  else if (readAuthDemand(failure)?.flows || isPassingFailure(failure)) return;
  else request.reject(failure);
  setPendingRequest(null);
}

/** Sends the waiting request again with the password typed into the dialog. */
export async function submitPasswordCheck(password: string): Promise<void> {
  const store = usePasswordCheckStore.getState();
  const request = store.pendingRequest;
  if (!request) throw new Error("No pending UIA request");
  // The user can cancel while the server thinks: its answer must not open the dialog again.
  const isStillAsked = () => usePasswordCheckStore.getState().pendingRequest === request;

  console.info("[UIA] Submitting password authentication...");
  const answer = passwordAnswer(request.userId, password, request.authData.session);
  const [failure] = await settleToPair(request.makeRequest(answer));
  if (!isStillAsked()) return;
  if (!failure) {
    console.info("[UIA] Password authentication succeeded");
    request.resolve();
    store.setPendingRequest(null);
    return;
  }
  console.error("[UIA] Password authentication failed:", failure);
  const demand = readAuthDemand(failure);
  if (demand) {
    store.setPendingRequest({ ...request, authData: demand });
    store.setError(translate("shared.passwordCheck.invalidPassword"));
    return;
  }
  request.reject(failure);
  store.setPendingRequest(null);
  throw failure;
}
