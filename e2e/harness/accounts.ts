import { randomUUID } from "node:crypto";

export interface Account {
  userId: string;
  /** The part before the colon, without the "@". */
  username: string;
  password: string;
  /** Of the device that made the account. */
  accessToken: string;
  deviceId: string;
}

interface ApiCall {
  method?: string;
  token?: string;
  body?: object;
}

/** One request of the client-server API; fails with the server's own words. */
export async function callApi<Reply = Record<string, unknown>>(
  origin: string,
  path: string,
  { method = "POST", token, body = {} }: ApiCall = {},
): Promise<Reply> {
  const response = await fetch(`${origin}/_matrix/client/v3${path}`, {
    method,
    headers: token ? { Authorization: `Bearer ${token}` } : {},
    body: method === "GET" ? undefined : JSON.stringify(body),
  });
  const reply = await response.json();
  if (!response.ok) throw new Error(`${method} ${path}: ${response.status} ${JSON.stringify(reply)}`);
  return reply;
}

/**
 * A new account with a name of its own, so that journeys can run side by side. Unless it's a newcomer's, the user has been
 * shown around already: else the tour would lie over every journey's first page.
 */
export async function makeAccount(origin: string, name = "ann", { newcomer = false } = {}): Promise<Account> {
  const username = `${name}-${randomUUID().slice(0, 8)}`;
  const password = "correct horse battery";
  const reply = await callApi<{ user_id: string; access_token: string; device_id: string }>(origin, "/register", {
    body: { username, password, auth: { type: "m.login.dummy" }, initial_device_display_name: "Journey" },
  });
  const account = {
    userId: reply.user_id,
    username,
    password,
    accessToken: reply.access_token,
    deviceId: reply.device_id,
  };
  if (!newcomer) await noteAsShownAround(origin, account);
  return account;
}

async function noteAsShownAround(origin: string, { userId, accessToken: token }: Account): Promise<void> {
  const path = `/user/${encodeURIComponent(userId)}/account_data/com.wyndlark.onboarding`;
  await callApi(origin, path, { method: "PUT", token, body: { newcomer: false, tips: {} } });
}

/** Makes a room and gives its ID. */
export async function makeRoom(origin: string, account: Account, options: object = {}): Promise<string> {
  const { room_id } = await callApi<{ room_id: string }>(origin, "/createRoom", {
    token: account.accessToken,
    body: options,
  });
  return room_id;
}

/** The same account with the token of a further device. */
export async function addDevice(origin: string, { userId, username, password }: Account): Promise<Account> {
  const reply = await callApi<{ access_token: string; device_id: string }>(origin, "/login", {
    body: { type: "m.login.password", identifier: { type: "m.id.user", user: username }, password },
  });
  return { userId, username, password, accessToken: reply.access_token, deviceId: reply.device_id };
}
