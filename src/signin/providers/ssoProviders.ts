import { useEffect, useState } from "react";
import { HOMESERVER_BASE_URL } from "../../app/session/homeserver.ts";
import type { SsoProvider } from "../../app/session/signIn/accountMemory.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { AUTH_PROBE_TIMEOUT_MS, fetchJsonWithTimeout } from "../fetchJsonWithTimeout.ts";

/** Brand names, the same in every language. */
export const SSO_PROVIDER_LABELS: Record<SsoProvider, string> = { google: "Google", apple: "Apple" };

/** In the order in which they show. */
export const SSO_PROVIDERS: readonly SsoProvider[] = ["apple", "google"];
const SSO_PROVIDERS_RETRY_DELAYS_MS = [1000, 3000, 10_000, 30_000];

/** What the server has said last: the next page that asks shows it at once. */
let lastOffered: SsoProvider[] = [];

/** The providers that the server offers. A server out of reach is asked again, and once more when the network is back. */
export function useSsoProviders(): SsoProvider[] {
  const [offered, setOffered] = useState(lastOffered);

  useEffect(() => {
    const gone = new AbortController();
    let retries = 0;
    let retryTimer: ReturnType<typeof setTimeout> | undefined;

    async function load() {
      clearTimeout(retryTimer);
      try {
        lastOffered = await fetchSsoProviders(gone.signal);
        if (!gone.signal.aborted) setOffered(lastOffered);
      } catch {
        const delay = SSO_PROVIDERS_RETRY_DELAYS_MS[retries];
        if (gone.signal.aborted || delay === undefined) return;
        retries += 1;
        clearTimeout(retryTimer);
        retryTimer = setTimeout(() => void load(), delay);
      }
    }

    function startOver() {
      retries = 0;
      void load();
    }

    void load();
    addEventListener("online", startOver, { signal: gone.signal });
    return () => {
      gone.abort();
      clearTimeout(retryTimer);
    };
  }, []);
  return offered;
}

async function fetchSsoProviders(signal: AbortSignal): Promise<SsoProvider[]> {
  const url = `${HOMESERVER_BASE_URL}/_matrix/client/v3/login`;
  const { ok, status, body } = await fetchJsonWithTimeout(url, {}, AUTH_PROBE_TIMEOUT_MS, signal);
  if (!ok) throw new Error(`The server's ways to sign in: status ${status}`);
  const ids = new Set(providerIds(body.flows));
  return SSO_PROVIDERS.filter((provider) => ids.has(`oidc-${provider}`));
}

function providerIds(flows: unknown): unknown[] {
  const ssoFlows = Array.isArray(flows) ? flows.filter(isRecord).filter((flow) => flow.type === "m.login.sso") : [];
  return ssoFlows
    .flatMap((flow): unknown[] => (Array.isArray(flow.identity_providers) ? flow.identity_providers : []))
    .map((provider) => (isRecord(provider) ? provider.id : undefined));
}
