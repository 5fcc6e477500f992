/*
 * Registers an account in two calls to one path: the first fetches a nonce, the second sends the
 * account with a proof that the caller knows the shared secret.
 */
import { createHmac } from "node:crypto";
import { callHomeserver, type HomeserverAccess } from "./callHomeserver.ts";

interface NewAccount {
  username: string;
  password: string;
  displayname?: string;
  admin?: boolean;
}

/** Makes an account with the `registration_shared_secret` of the homeserver's settings, and answers with its session. */
export async function registerBySecret(
  homeserver: HomeserverAccess,
  secret: string,
  { admin = false, ...account }: NewAccount,
): Promise<Record<string, unknown>> {
  const path = "/_synapse/admin/v1/register";
  const { nonce } = await callHomeserver(homeserver, path);
  // NUL bytes part the four fields. The nonce and admin flag sent below must be the ones hashed
  // here, or the proof won't match.
  const mac = createHmac("sha1", secret)
    .update([nonce, account.username, account.password, admin ? "admin" : "notadmin"].join("\0"))
    .digest("hex");
  return await callHomeserver(homeserver, path, { method: "POST", body: { ...account, nonce, admin, mac } });
}
