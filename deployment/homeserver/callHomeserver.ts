import { isRecord } from "../../src/app/values/isRecord.ts";
import { MatrixError } from "./matrixError.ts";
import { SYSTEM_USER } from "./synapseConfig.ts";

/** What the deployment's services need to act on a homeserver. Plain data, so that it can be handed to other processes. */
export interface HomeserverAccess {
  url: string;
  serviceToken: string;
}

interface HomeserverCall {
  method?: "GET" | "POST" | "PUT" | "DELETE";
  body?: object;
  /** The user to act as. */
  as?: string;
  /** The user's own credential: to act as who sent it, with no more rights than theirs. */
  authorization?: string;
}

export async function callHomeserver(
  { url, serviceToken }: HomeserverAccess,
  path: string,
  { method = "GET", body, as = SYSTEM_USER, authorization }: HomeserverCall = {},
): Promise<Record<string, unknown>> {
  const address = new URL(path, url);
  if (authorization === undefined) address.searchParams.set("user_id", as);
  const response = await fetch(address, {
    method,
    headers: { Authorization: authorization ?? `Bearer ${serviceToken}`, "Content-Type": "application/json" },
    body: body && JSON.stringify(body),
  }).catch(() => {
    throw new MatrixError(502, "M_UNKNOWN", "The homeserver can't be reached.");
  });
  const reply: unknown = await response.json().catch(() => undefined);
  const fields = isRecord(reply) ? reply : { list: reply };
  if (!response.ok) throw new MatrixError(response.status, String(fields.errcode), String(fields.error), fields);
  return fields;
}
