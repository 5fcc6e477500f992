import type { HomeserverAccess } from "../../homeserver/callHomeserver.ts";
import { userOfRequest } from "../accounts.ts";
import { Refusal } from "../refusal.ts";
import { ownerOf } from "./register.ts";

/** Who sent a request, unless it is an agent: one that could let devices in would outlast its own move. */
export async function personOfRequest(homeserver: HomeserverAccess, authorization?: string): Promise<string> {
  const userId = await userOfRequest(homeserver, authorization);
  await refuseAgent(homeserver, userId);
  return userId;
}

export async function refuseAgent(homeserver: HomeserverAccess, userId: string): Promise<void> {
  if (await ownerOf(homeserver, userId))
    throw new Refusal(403, "M_FORBIDDEN", "An agent can't do that. Its owner can.");
}
