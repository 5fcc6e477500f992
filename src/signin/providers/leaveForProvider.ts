import { ssoRedirectUrl } from "../../app/links/links.ts";
import { rewriteToServerEntry } from "../../app/native/serverEntry.ts";
import { HOMESERVER_BASE_URL } from "../../app/session/homeserver.ts";
import { markSsoStarted, type SsoProvider } from "../../app/session/signIn/accountMemory.ts";

/** Opens the provider's page in place of this one. It sends the user back with a token for one log-in. */
export function leaveForProvider(
  provider: SsoProvider,
  address = rewriteToServerEntry(ssoRedirectUrl(HOMESERVER_BASE_URL, provider)),
): void {
  markSsoStarted(provider);
  location.assign(address);
}
