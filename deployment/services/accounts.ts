import { isRecord } from "../../src/app/values/isRecord.ts";
import { readTypedName } from "../../src/app/values/readTypedName.ts";
import { callHomeserver, type HomeserverAccess } from "../homeserver/callHomeserver.ts";
import { MatrixError } from "../homeserver/matrixError.ts";
import { userIdOf } from "../homeserver/synapseConfig.ts";

/** The user whose credential a request carries; the homeserver's refusal is thrown on. */
export async function userOfRequest(homeserver: HomeserverAccess, authorization = ""): Promise<string> {
  const { user_id } = await callHomeserver(homeserver, "/_matrix/client/v3/account/whoami", { authorization });
  return String(user_id);
}

/** Nothing for an e-mail address. */
export function typedUserId(typed: string): string | undefined {
  const name = readTypedName(typed.toLowerCase());
  return name?.server ? `@${name.username}:${name.server}` : name && userIdOf(name.username);
}

/** The account that somebody means by a username, a user ID or an e-mail address. */
export async function findAccount(homeserver: HomeserverAccess, typed: string): Promise<string | undefined> {
  const userId = typedUserId(typed);
  if (!userId) return findByEmail(homeserver, typed);
  const account = await orNothing(callHomeserver(homeserver, `/_synapse/admin/v2/users/${encodeURIComponent(userId)}`));
  return account && !account.deactivated ? userId : undefined;
}

export async function findByEmail(homeserver: HomeserverAccess, email: string): Promise<string | undefined> {
  const address = encodeURIComponent(email.trim().toLowerCase());
  const found = await orNothing(callHomeserver(homeserver, `/_synapse/admin/v1/threepid/email/users/${address}`));
  return typeof found?.user_id === "string" ? found.user_id : undefined;
}

/** The ways in which an account can sign in: its providers, and its password if it has one. */
export async function signinMethods(homeserver: HomeserverAccess, userId: string): Promise<string[]> {
  const path = encodeURIComponent(userId);
  const account = await callHomeserver(homeserver, `/_synapse/admin/v2/users/${path}`);
  const externalIds = recordsIn(account.external_ids);
  const providers = ["google", "apple"].filter((provider) =>
    externalIds.some((external) => external.auth_provider === `oidc-${provider}`),
  );
  return (await passwordHash(homeserver, userId)) ? [...providers, "password"] : providers;
}

/** Another one with each new password; nothing without one. */
export async function passwordHash(homeserver: HomeserverAccess, userId: string): Promise<unknown> {
  const path = encodeURIComponent(userId);
  const { list } = await callHomeserver(homeserver, `/_synapse/admin/v1/search_users/${path}?term=${path}`);
  return recordsIn(list).find(({ name }) => name === userId)?.password_hash || undefined;
}

/** Makes an account without a password and gives its ID; nothing when the name is taken. */
export async function registerAccount(homeserver: HomeserverAccess, username: string): Promise<string | undefined> {
  try {
    const { user_id } = await callHomeserver(homeserver, "/_matrix/client/v3/register", {
      method: "POST",
      body: { type: "m.login.application_service", username, inhibit_login: true },
    });
    return String(user_id);
  } catch (error) {
    if (error instanceof MatrixError && error.reply.errcode === "M_USER_IN_USE") return undefined;
    throw error;
  }
}

/** Nothing where the homeserver says that there is no such thing. Any other failure says nothing about that. */
export async function unlessMissing<Found>(call: Promise<Found>): Promise<Found | undefined> {
  return await call.catch((error: unknown) => {
    if (error instanceof MatrixError && error.reply.errcode === "M_NOT_FOUND") return undefined;
    throw error;
  });
}

async function orNothing(call: Promise<Record<string, unknown>>): Promise<Record<string, unknown> | undefined> {
  try {
    return await call;
  } catch (error) {
    if (error instanceof MatrixError && error.status < 500) return undefined;
    throw error;
  }
}

const recordsIn = (list: unknown) => (Array.isArray(list) ? list.filter(isRecord) : []);
