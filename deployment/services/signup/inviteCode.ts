import { callHomeserver, type HomeserverAccess } from "../../homeserver/callHomeserver.ts";
import { MatrixError } from "../../homeserver/matrixError.ts";

export async function isValidInviteCode(homeserver: HomeserverAccess, code: string): Promise<boolean> {
  const path = `/_matrix/client/v1/register/m.login.registration_token/validity?token=${encodeURIComponent(code)}`;
  const { valid } = await callHomeserver(homeserver, path);
  return valid === true;
}

/** Takes one use off an invite code, as a registration with it would. */
export async function spendInviteCode(homeserver: HomeserverAccess, code: string): Promise<void> {
  if (!(await isValidInviteCode(homeserver, code))) {
    throw new MatrixError(403, "M_FORBIDDEN", "That invite code can't be used any more. Ask for a new one.");
  }
  const path = `/_synapse/admin/v1/registration_tokens/${encodeURIComponent(code)}`;
  const { uses_allowed } = await callHomeserver(homeserver, path);
  if (typeof uses_allowed !== "number") return;
  // To the homeserver, a code with no uses allowed is one without a limit.
  await (uses_allowed > 1
    ? callHomeserver(homeserver, path, { method: "PUT", body: { uses_allowed: uses_allowed - 1 } })
    : callHomeserver(homeserver, path, { method: "DELETE" }));
}
