import { callHomeserver, type HomeserverAccess } from "../../homeserver/callHomeserver.ts";
import { MatrixError } from "../../homeserver/matrixError.ts";
import { findByEmail, registerAccount } from "../accounts.ts";

/** What a sign-in provider tells about a person. */
export interface ProviderPerson {
  sub: string;
  name: string;
  email: string;
}

export async function findProviderAccount(
  homeserver: HomeserverAccess,
  provider: string,
  person: ProviderPerson,
): Promise<string | undefined> {
  const path = `/_synapse/admin/v1/auth_providers/oidc-${provider}/users/${encodeURIComponent(person.sub)}`;
  try {
    return String((await callHomeserver(homeserver, path)).user_id);
  } catch (error) {
    if (error instanceof MatrixError && error.status === 404) return undefined;
    throw error;
  }
}

/** Makes an account without a password, which its owner enters through the provider. */
export async function createProviderAccount(
  homeserver: HomeserverAccess,
  provider: string,
  { sub, name, email }: ProviderPerson,
): Promise<string> {
  const userId = await registerFreeName(homeserver, email.split("@", 1)[0] ?? "");
  // The homeserver would take the address away from an account that has it. Beyond ASCII it counts some as the same that
  // can't be looked up as such, like "ſam@…" and "sam@…".
  const isFree = /^[!-~]+@/.test(email.trim()) && !(await findByEmail(homeserver, email));
  await callHomeserver(homeserver, `/_synapse/admin/v2/users/${encodeURIComponent(userId)}`, {
    method: "PUT",
    body: {
      ...(name && { displayname: name }),
      threepids: isFree ? [{ medium: "email", address: email }] : [],
      external_ids: [{ auth_provider: `oidc-${provider}`, external_id: sub }],
    },
  });
  return userId;
}

async function registerFreeName(homeserver: HomeserverAccess, wished: string): Promise<string> {
  const plain = wished.toLowerCase().replaceAll(/[^a-z0-9._=-]+/g, "-") || "user";
  // The services may register names that speak for the deployment, but none of digits only or with a "_" in front.
  const name = /^(\d+$|_|wyndlark)/.test(plain) ? `user-${plain}` : plain;
  for (let number = 1; ; number++) {
    const userId = await registerAccount(homeserver, number === 1 ? name : `${name}-${number}`);
    if (userId) return userId;
  }
}
