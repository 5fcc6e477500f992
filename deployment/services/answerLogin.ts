import type { IncomingMessage, ServerResponse } from "node:http";
import { proxyRequest } from "../front/proxyRequest.ts";
import { readBody } from "../front/readBody.ts";
import { sendJson } from "../front/sendJson.ts";
import { callHomeserver, type HomeserverAccess } from "../homeserver/callHomeserver.ts";
import { answerWith, BODY_LIMIT, readJson } from "./answerStep.ts";
import type { LoginTokens, SessionCheck } from "./signin/loginTokens.ts";

/**
 * Turns the services' own log-in tokens into sessions, which the homeserver makes like those of any other log-in,
 * with the device's own id and name. All other log-ins are the homeserver's business.
 */
export async function answerLogin(
  request: IncomingMessage,
  response: ServerResponse,
  /** What follows "/login" in the path. */
  rest: string,
  homeserver: HomeserverAccess,
  publicOrigin: string,
  loginTokens: LoginTokens,
): Promise<void> {
  if (rest || request.method !== "POST") {
    await proxyRequest(request, response, homeserver, publicOrigin);
    return;
  }
  const body = await readBody(request, BODY_LIMIT);
  if (!body) {
    sendJson(response, 413, { errcode: "M_TOO_LARGE", error: "That is too much for a log-in." });
    return;
  }
  const { token, type, ...device } = readJson(body) ?? {};
  const user = type === "m.login.token" && typeof token === "string" ? loginTokens.userOf(token) : undefined;
  if (!user) {
    await proxyRequest(request, response, homeserver, publicOrigin, body);
    return;
  }
  const login = { ...device, type: "m.login.application_service", identifier: { type: "m.id.user", user } };
  await answerWith(response, () => loginTokens.spend(String(token), (check) => makeSession(homeserver, login, check)));
}

/**
 * Checked before, since a log-in can name a device that exists and its undoing would end that one. Checked after, so that
 * whatever ends the account's sessions meanwhile either finds this one or is seen here.
 */
async function makeSession(homeserver: HomeserverAccess, login: object, check?: SessionCheck): Promise<object> {
  await check?.();
  const session = await callHomeserver(homeserver, "/_matrix/client/v3/login", { method: "POST", body: login });
  try {
    await check?.();
    return session;
  } catch (error) {
    const authorization = `Bearer ${session.access_token}`;
    // Should this fail too, what stays is a session whose token nobody has been told.
    await callHomeserver(homeserver, "/_matrix/client/v3/logout", { method: "POST", authorization }).catch(() => {});
    throw error;
  }
}
