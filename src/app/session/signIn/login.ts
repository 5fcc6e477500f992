import { createClient, type LoginRequest } from "matrix-js-sdk";
import { setCurrentSessionUserId, whenLogInMayStart } from "../ending/deviceGate.ts";
import { deviceDisplayName } from "./deviceName.ts";
import { readDurableDeviceId } from "./durableDevice.ts";

/** What a log-in gives: the screens save it as the session and start the client with it. */
export interface SessionCredentials {
  userId: string;
  accessToken: string;
  deviceId: string;
}

type Identifier = { type: "m.id.user"; user: string } | { type: "m.id.thirdparty"; medium: "email"; address: string };

/** People sign in with an e-mail address, a user ID or the bare username. */
export function loginIdentifier(typed: string): Identifier {
  const name = typed.trim();
  if (/^[^@\s]+@[^@\s]+$/.test(name)) return { type: "m.id.thirdparty", medium: "email", address: name };
  const localpart = /^@([^:]+):/.exec(name)?.[1];
  return { type: "m.id.user", user: localpart ?? name };
}

export async function loginWithPassword(baseUrl: string, user: string, password: string): Promise<SessionCredentials> {
  return await logIn(baseUrl, { type: "m.login.password", identifier: loginIdentifier(user), password });
}

/** Exchanges the one-time token of a single sign-on or of another device. */
export async function loginWithToken(baseUrl: string, token: string): Promise<SessionCredentials> {
  return await logIn(baseUrl, { type: "m.login.token", token });
}

async function logIn(baseUrl: string, request: LoginRequest): Promise<SessionCredentials> {
  const client = createClient({ baseUrl });
  await whenLogInMayStart();
  const deviceId = await reusableDeviceId();
  console.info(deviceId ? "[Login] Reusing the device of this browser" : "[Login] Asking for a new device");
  const answer = await client.loginRequest({
    ...request,
    initial_device_display_name: deviceDisplayName(),
    ...(deviceId ? { device_id: deviceId } : {}),
  });
  setCurrentSessionUserId(answer.user_id);
  return { userId: answer.user_id, accessToken: answer.access_token, deviceId: answer.device_id };
}

/** Browsers also drop databases by themselves: a device whose keys are gone can't come back under its old ID. */
async function reusableDeviceId(): Promise<string | undefined> {
  const deviceId = readDurableDeviceId();
  if (!deviceId) return undefined;
  try {
    const databases = await indexedDB.databases();
    return databases.some(({ name }) => name?.includes("matrix-sdk-crypto")) ? deviceId : undefined;
  } catch {
    return undefined;
  }
}
