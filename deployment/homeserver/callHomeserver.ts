import { isRecord } from "../../src/app/values/isRecord.ts";
import { ask, type HomeserverAddress } from "./homeserverLine.ts";
import { MatrixError } from "./matrixError.ts";
import { SYSTEM_USER } from "./synapseConfig.ts";

/** What the deployment's services need to act on a homeserver. Plain data, so that it can be handed to other processes. */
export interface HomeserverAccess extends HomeserverAddress {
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
  homeserver: HomeserverAccess,
  path: string,
  { method = "GET", body, as = SYSTEM_USER, authorization }: HomeserverCall = {},
): Promise<Record<string, unknown>> {
  const { pathname, searchParams } = new URL(path, "http://homeserver");
  if (authorization === undefined) searchParams.set("user_id", as);
  const { status, content } = await ask(homeserver, `${pathname}?${searchParams}`, {
    method,
    headers: {
      Authorization: authorization ?? `Bearer ${homeserver.serviceToken}`,
      "Content-Type": "application/json",
    },
    body: body && JSON.stringify(body),
  }).catch(() => {
    throw new MatrixError(502, "M_UNKNOWN", "The homeserver can't be reached.");
  });
  const reply = readReply(content);
  const fields = isRecord(reply) ? reply : { list: reply };
  if (status < 200 || status > 299) throw new MatrixError(status, String(fields.errcode), String(fields.error), fields);
  return fields;
}

function readReply(content: string): unknown {
  try {
    return JSON.parse(content);
  } catch {
    return undefined;
  }
}
