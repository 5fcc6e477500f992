/*
 * Takes a visitor with an invite code to a sign-in provider and back to the app with a log-in
 * token. Beginning checks the return address and the code and keeps both in memory under a random
 * state; finishing takes that entry out again, asks the provider who came back, and finds or makes
 * the account. A code is spent only where a new account is needed. The request handler turns each
 * MatrixError thrown on the way into a plain text answer.
 */
import { randomBytes } from "node:crypto";
import type { IncomingMessage, ServerResponse } from "node:http";
import { isRecord } from "../../../src/app/values/isRecord.ts";
import type { HomeserverAccess } from "../../homeserver/callHomeserver.ts";
import { MatrixError } from "../../homeserver/matrixError.ts";
import type { LoginTokens } from "../signin/loginTokens.ts";
import { isValidInviteCode, spendInviteCode } from "./inviteCode.ts";
import { createProviderAccount, findProviderAccount, type ProviderPerson } from "./providerAccount.ts";

/** A visitor who is away at the provider. */
interface Visit {
  provider: string;
  inviteCode: string;
  returnTo: URL;
}

/**
 * The provider's redirect address is built from this. The handler gets a path that starts after
 * it, such as "google/done".
 */
export const SIGNUP_PREFIX = "/_synapse/client/wyndlark/signup/v1/";

/**
 * With a 1001st visit the oldest is forgotten, and its visitor is told on return that the sign-up
 * has ended.
 */
const VISITS_AT_ONCE = 1000;
/** The whole app can have to load before it uses the token. */
const TOKEN_MS = 2 * 60_000;

/**
 * Sign-up through a provider on a server that asks for invite codes: a page visit that checks the code, sends the
 * visitor to the provider and from there back to the app, with a log-in token for the new account.
 */
export function signupPages(
  homeserver: HomeserverAccess,
  origin: string,
  loginTokens: LoginTokens,
  providersUrl: string,
) {
  const visits = new Map<string, Visit>();
  /** One after another: a code's uses are read and written back in two requests. */
  let lastAccount: Promise<unknown> = Promise.resolve();

  // Looking first lets somebody who has an account in without using up a code. Spending comes
  // before making, because it throws if the code ran out while the visitor was away, and then no
  // account is made.
  async function accountOf(person: ProviderPerson, { provider, inviteCode }: Visit): Promise<string> {
    const known = await findProviderAccount(homeserver, provider, person);
    if (known) return known;
    await spendInviteCode(homeserver, inviteCode);
    return await createProviderAccount(homeserver, provider, person);
  }

  async function begin(provider: string, { searchParams: query }: URL): Promise<URL> {
    const returnTo = readReturnAddress(query.get("redirectUrl"), origin);
    const inviteCode = query.get("token") ?? "";
    if (!(await isValidInviteCode(homeserver, inviteCode))) {
      throw new MatrixError(403, "M_FORBIDDEN", "That invite code can't be used. Ask for a new one.");
    }
    const state = randomBytes(18).toString("base64url");
    visits.set(state, { provider, inviteCode, returnTo });
    // A Map keeps the order of insertion, so the first key is the oldest. Each call adds one
    // visit, so taking one away is enough to hold the limit.
    const [oldest] = visits.keys();
    if (oldest && visits.size > VISITS_AT_ONCE) visits.delete(oldest);

    const authorize = new URL(`${providersUrl}/${provider}/authorize`);
    authorize.search = new URLSearchParams({
      response_type: "code",
      client_id: "signup",
      redirect_uri: `${origin}${SIGNUP_PREFIX}${provider}/done`,
      state,
    }).toString();
    return authorize;
  }

  async function finish(provider: string, { searchParams: query }: URL): Promise<URL> {
    const state = query.get("state") ?? "";
    const visit = visits.get(state);
    // Removed before anything is checked, so a state works once: reloading the finished address is
    // refused.
    visits.delete(state);
    // An unknown state gives undefined here, which equals no provider, so this one test also
    // covers visits that were pushed out.
    if (visit?.provider !== provider) {
      throw new MatrixError(400, "M_UNKNOWN", "This sign-up has ended. Go back to the app and start again.");
    }
    const person = await askProvider(`${providersUrl}/${provider}`, query.get("code") ?? "");
    // Finding and making share one turn: if the same person comes back twice at once, the second
    // turn finds the account that the first made. The provider is asked before, outside the queue,
    // so a slow answer holds nobody else up.
    const finding = lastAccount.then(() => accountOf(person, visit));
    // The queue goes on after a failure; the failure itself still reaches this visitor through the
    // await below.
    lastAccount = finding.catch(() => undefined);
    const userId = await finding;
    visit.returnTo.searchParams.set("loginToken", loginTokens.issue(userId, TOKEN_MS));
    return visit.returnTo;
  }

  return async (request: IncomingMessage, response: ServerResponse, path: string): Promise<void> => {
    const [provider = "", step] = path.split("/");
    const url = new URL(request.url ?? "/", origin);
    try {
      if (!["google", "apple"].includes(provider)) {
        throw new MatrixError(404, "M_NOT_FOUND", "No such provider.");
      }
      // Any step but "done", also a missing one, begins a sign-up.
      const next = await (step === "done" ? finish : begin)(provider, url);
      response.writeHead(303, { Location: next.href }).end();
    } catch (error) {
      if (!(error instanceof MatrixError)) throw error;
      response.writeHead(error.status, { "Content-Type": "text/plain; charset=utf-8" }).end(error.message);
    }
  };
}

/** The log-in token opens the account: it goes to the app only. */
function readReturnAddress(text: string | null, ownOrigin: string): URL {
  // URL.parse gives null for text that is no address, so a missing or broken one ends in the same
  // refusal.
  const address = URL.parse(text ?? "");
  // An address with the app's own scheme has the origin "null", so it is known by its protocol; a
  // web address must match the origin, port included.
  const isApp = address?.protocol === "wyndlark:" || address?.origin === ownOrigin;
  if (!address || !isApp) {
    throw new MatrixError(400, "M_INVALID_PARAM", "The return address is not the app's.");
  }
  return address;
}

async function askProvider(provider: string, code: string): Promise<ProviderPerson> {
  const body = new URLSearchParams({ grant_type: "authorization_code", code, client_id: "signup" });
  const token: unknown = await (await fetch(`${provider}/token`, { method: "POST", body })).json();
  const accessToken = isRecord(token) ? token.access_token : undefined;
  const headers = { Authorization: `Bearer ${accessToken}` };
  const person: unknown = await (await fetch(`${provider}/userinfo`, { headers })).json();
  // The name may be missing and is then empty, which leaves the new account without a display
  // name. Without "sub" or "email" there is nothing to make an account from.
  if (isRecord(person) && typeof person.sub === "string" && typeof person.email === "string") {
    return { sub: person.sub, email: person.email, name: typeof person.name === "string" ? person.name : "" };
  }
  throw new MatrixError(502, "M_UNKNOWN", "The provider did not say who you are. Go back to the app and try again.");
}
