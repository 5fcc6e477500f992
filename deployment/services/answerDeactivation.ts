import type { IncomingMessage, ServerResponse } from "node:http";
import { CROSS_ORIGIN_HEADERS } from "../front/crossOrigin.ts";
import { readBody } from "../front/readBody.ts";
import { sendJson } from "../front/sendJson.ts";
import type { HomeserverAccess } from "../homeserver/callHomeserver.ts";
import { ask } from "../homeserver/homeserverLine.ts";
import { userOfRequest } from "./accounts.ts";
import { isClosed } from "./agents/agentAccount.ts";
import { deleteAgentsOf } from "./agents/ownerlessAgents.ts";
import { BODY_LIMIT } from "./answerStep.ts";

/**
 * The homeserver closes an account, and the directory then the accounts of its agents. The homeserver is asked here, not
 * through the proxy: that gives up when the client goes, while the homeserver still closes the account.
 */
export async function answerDeactivation(
  request: IncomingMessage,
  response: ServerResponse,
  homeserver: HomeserverAccess,
): Promise<void> {
  const { method, url = "" } = request;
  const { authorization } = request.headers;
  const body = await readBody(request, BODY_LIMIT);
  if (!body) {
    sendJson(response, 413, { errcode: "M_TOO_LARGE", error: "That is too much for this request." });
    return;
  }
  // Older clients name their token in the address.
  const token = new URL(url, "http://front").searchParams.get("access_token");
  // Afterwards the credential names nobody.
  const owner = await userOfRequest(homeserver, authorization ?? `Bearer ${token}`).catch(() => undefined);
  const question = { method, headers: { ...(authorization && { Authorization: authorization }) }, body: String(body) };
  const reply = await ask(homeserver, url, question).catch(() => undefined);
  if (reply) {
    response.writeHead(reply.status, { "Content-Type": "application/json", ...CROSS_ORIGIN_HEADERS });
    response.end(reply.content);
  } else sendJson(response, 502, { errcode: "M_UNKNOWN", error: "The homeserver can't be reached." });
  if (owner && (await isClosed(homeserver, owner))) await deleteAgentsOf(homeserver, owner);
}
