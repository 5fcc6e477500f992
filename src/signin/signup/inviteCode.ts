import { signupPageUrl } from "../../app/links/links.ts";
import { HOMESERVER_BASE_URL } from "../../app/session/homeserver.ts";
import type { SsoProvider } from "../../app/session/signIn/accountMemory.ts";
import { parseJsonRecord } from "../fetchJsonWithTimeout.ts";

/** Whether the server still takes an invite code; nothing when its answer can't be read. Fails when it doesn't answer. */
export async function isInviteCodeValid(code: string): Promise<boolean | undefined> {
  const query = new URLSearchParams({ token: code });
  const response = await fetch(
    `${HOMESERVER_BASE_URL}/_matrix/client/v1/register/m.login.registration_token/validity?${query}`,
  );
  if (!response.ok) throw new Error(`The invite code's check: status ${response.status}`);
  const { valid } = parseJsonRecord(await response.text());
  return typeof valid === "boolean" ? valid : undefined;
}

/** Whether a page here leads newcomers with an invite code to their provider. Most homeservers have none. */
export async function hasSignupPage(provider: SsoProvider): Promise<boolean> {
  const response = await fetch(signupPageUrl(HOMESERVER_BASE_URL, "", provider)).catch(() => undefined);
  return response?.status !== 404;
}
