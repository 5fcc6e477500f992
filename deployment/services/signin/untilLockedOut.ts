import type { HomeserverAccess } from "../../homeserver/callHomeserver.ts";
import { deviceIds, passwordHash } from "../accounts.ts";
import { Refusal } from "../refusal.ts";
import type { SessionCheck } from "./loginTokens.ts";

/**
 * Who let somebody in by mistake signs devices out or takes another password, perhaps on the very device that allowed it.
 * A sign-in that is still to begin has no device yet that this could end: so it must not begin afterwards.
 */
export async function untilLockedOut(homeserver: HomeserverAccess, userId: string): Promise<SessionCheck> {
  const look = () => Promise.all([passwordHash(homeserver, userId), deviceIds(homeserver, userId)]);
  const [password, devices] = await look();
  return async () => {
    const [passwordNow, devicesNow] = await look();
    if (passwordNow === password && devices.every((device) => devicesNow.includes(device))) return;
    throw new Refusal(403, "M_FORBIDDEN", "A device or the password has gone since this sign-in was allowed.");
  };
}
