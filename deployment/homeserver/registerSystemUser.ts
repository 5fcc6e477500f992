import { createHmac, randomBytes } from "node:crypto";
import { callHomeserver, type HomeserverAccess } from "./callHomeserver.ts";
import { MatrixError } from "./matrixError.ts";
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
  const { nonce } = await callHomeserver(homeserver, "/_synapse/admin/v1/register");
  const username = SYSTEM_USER.slice(1, SYSTEM_USER.indexOf(":"));
  const password = randomBytes(32).toString("hex");
  const mac = createHmac("sha1", registrationSecret)
    .update([nonce, username, password, "admin"].join("\0"))
    .digest("hex");
  await callHomeserver(homeserver, "/_synapse/admin/v1/register", {
    method: "POST",
    body: { nonce, username, displayname: "Wyndlark", password, admin: true, mac },
  });
}
