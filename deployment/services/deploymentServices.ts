import type { IncomingMessage, ServerResponse } from "node:http";
import { CROSS_ORIGIN_HEADERS } from "../front/crossOrigin.ts";
import { isForeign } from "../front/isForeign.ts";
import { sendJson } from "../front/sendJson.ts";
import type { HomeserverAccess } from "../homeserver/callHomeserver.ts";
import { AGENTS_PREFIX, agentsDirectory } from "./agents/agentsDirectory.ts";
import { answerDeactivation } from "./answerDeactivation.ts";
import { answerLogin } from "./answerLogin.ts";
import { answerStep } from "./answerStep.ts";
import type { ClientErrors } from "./clientErrors.ts";
import { PUSH_PATH, type PushGateway } from "./pushGateway.ts";
import { LoginTokens } from "./signin/loginTokens.ts";
import { SigninRequests, type SigninTimes } from "./signin/signinRequests.ts";
import { SIGNIN_PREFIX, signinSteps } from "./signin/signinSteps.ts";
import { SIGNUP_PREFIX, signupPages } from "./signup/signupPages.ts";

export interface ServiceSettings {
  /** False for a front without the agents directory. */
  agents?: boolean;
  /** The address of the local sign-in providers; without it, nobody signs up through one. */
  providersUrl?: string;
  /** When sign-ins with another device lapse, and the log-in tokens that they end with. */
  signinTimes?: Partial<SigninTimes>;
}

/** What only the app uses. A browser sends requests of any page that is open in it, which would count as its user's. */
const FOR_THE_APP = [SIGNIN_PREFIX, AGENTS_PREFIX];

/** Answers a request to its path; `rest` is what follows the service's own part. */
type Service = (request: IncomingMessage, response: ServerResponse, rest: string) => Promise<void>;

/**
 * A new device asks every two seconds whether it was let in, and on a slow line needs twenty more to fetch what logs it in.
 * Who regrets that should have to fear it for seconds only.
 */
const SIGNIN_TIMES = { requestMs: 5 * 60_000, offerMs: 10 * 60_000, tokenMs: 30_000 };
/** An agent's computer may ask less often, and a move makes its token void at once. */
const AGENT_TOKEN_MS = 2 * 60_000;

/** What the deployment answers itself, before the homeserver. The result tells whether a request was for it. */
export function deploymentServices(
  homeserver: HomeserverAccess,
  publicOrigin: string,
  clientErrors: ClientErrors,
  pushGateway: PushGateway,
  { agents = true, providersUrl, signinTimes }: ServiceSettings,
) {
  const times = { ...SIGNIN_TIMES, ...signinTimes };
  const loginTokens = new LoginTokens();
  const signin = new Map(Object.entries(signinSteps(homeserver, new SigninRequests(loginTokens, times))));
  const login: Service = (request, response, rest) =>
    answerLogin(request, response, rest, homeserver, publicOrigin, loginTokens);
  const deactivation: Service = (request, response) => answerDeactivation(request, response, homeserver);

  const services: Record<string, Service> = {
    "/api/client-errors": (request, response) => clientErrors.collect(request, response),
    [PUSH_PATH]: (request, response) => pushGateway.receive(request, response),
    "/_matrix/client/r0/login": login,
    "/_matrix/client/v3/login": login,
    "/_matrix/client/r0/account/deactivate": deactivation,
    "/_matrix/client/v3/account/deactivate": deactivation,
    "/_matrix/client/unstable/account/deactivate": deactivation,
    [SIGNIN_PREFIX]: (request, response, step) => answerStep(request, response, signin.get(step)),
    [AGENTS_PREFIX]: agents
      ? agentsDirectory(homeserver, new SigninRequests(loginTokens, { ...times, tokenMs: AGENT_TOKEN_MS }))
      : (request, response) => answerStep(request, response, undefined),
    ...(providersUrl && { [SIGNUP_PREFIX]: signupPages(homeserver, publicOrigin, loginTokens, providersUrl) }),
  };

  return async (request: IncomingMessage, response: ServerResponse, pathname: string): Promise<boolean> => {
    const prefix = Object.keys(services).find((start) => pathname.startsWith(start));
    const service = prefix && services[prefix];
    if (!service) return false;
    if (request.method === "OPTIONS") response.writeHead(204, CROSS_ORIGIN_HEADERS).end();
    else if (FOR_THE_APP.includes(prefix) && isForeign(request.headers.origin, publicOrigin))
      sendJson(response, 403, { errcode: "M_FORBIDDEN", error: "Only the app can do that." });
    else await service(request, response, pathname.slice(prefix.length));
    return true;
  };
}
