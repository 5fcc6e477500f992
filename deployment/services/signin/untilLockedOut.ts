import type { HomeserverAccess } from "../../homeserver/callHomeserver.ts";
import { passwordHash, userOfRequest } from "../accounts.ts";
import { Refusal } from "../refusal.ts";
import type { SessionCheck } from "./loginTokens.ts";

/**
 * Who let somebody in by mistake signs out everywhere, has the account locked or takes another password. A sign-in that is
 * still to begin has no session yet that this could end: so it must not begin afterwards.
 */
export async function untilLockedOut(
  homeserver: HomeserverAccess,
  userId: string,
  authorization?: string,
): Promise<SessionCheck> {
  const password = await passwordHash(homeserver, userId);
  return async () => {
    await userOfRequest(homeserver, authorization);
    // The session that takes another password outlasts that.
    if ((await passwordHash(homeserver, userId)) === password) return;
    throw new Refusal(403, "M_FORBIDDEN", "The password has changed since this sign-in was allowed.");
  };
}
