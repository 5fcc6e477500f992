import { randomBytes } from "node:crypto";
import { callHomeserver, type HomeserverAccess } from "./callHomeserver.ts";
import { MatrixError } from "./matrixError.ts";
import { registerBySecret } from "./registerBySecret.ts";
import { SYSTEM_USER } from "./synapseConfig.ts";

/** Takes the system user's name before anybody else can, and makes that user an administrator. */
export async function registerSystemUser(homeserver: HomeserverAccess, registrationSecret: string): Promise<void> {
  try {
    await callHomeserver(homeserver, `/_synapse/admin/v2/users/${SYSTEM_USER}`);
    return;
  } catch (error) {
    // Nobody can act as a user who does not exist.
    if (!(error instanceof MatrixError && error.status === 403)) throw error;
  }
  await registerBySecret(homeserver, registrationSecret, {
    username: SYSTEM_USER.slice(1, SYSTEM_USER.indexOf(":")),
    password: randomBytes(32).toString("hex"),
    displayname: "Wyndlark",
    admin: true,
  });
}
