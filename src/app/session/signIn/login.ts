import type { LoginRequest } from "matrix-js-sdk";
import { deviceStorage } from "../../storage/quietStorage.ts";
import { readTypedName } from "../../values/readTypedName.ts";
import { setCurrentSessionUserId, whenLogInMayStart } from "../ending/deviceGate.ts";
import { loadSessionSteps } from "../sessionSteps.ts";
import { deviceDisplayName } from "./deviceName.ts";
import { hasCryptoStore, LAST_USER_KEY, readDurableDeviceId } from "./durableDevice.ts";
import { createRequestClient } from "./requestClient.ts";

/** What a log-in gives: the screens save it as the session and start the client with it. */
export interface SessionCredentials {
  userId: string;
  accessToken: string;
  deviceId: string;
}

type Identifier = { type: "m.id.user"; user: string } | { type: "m.id.thirdparty"; medium: "email"; address: string };

/** People sign in with an e-mail address, a user ID or the bare username. */
export function loginIdentifier(typed: string): Identifier {
  const name = readTypedName(typed);
  if (name) return { type: "m.id.user", user: name.username };
  return { type: "m.id.thirdparty", medium: "email", address: typed.trim() };
}

export async function loginWithPassword(baseUrl: string, user: string, password: string): Promise<SessionCredentials> {
  const identifier = loginIdentifier(user);
  const username = identifier.type === "m.id.user" ? identifier.user : undefined;
  return await logIn(baseUrl, { type: "m.login.password", identifier, password }, username);
}

/** Exchanges the one-time token of a single sign-on or of another device. */
export async function loginWithToken(baseUrl: string, token: string): Promise<SessionCredentials> {
  return await logIn(baseUrl, { type: "m.login.token", token });
}

async function logIn(baseUrl: string, request: LoginRequest, username?: string): Promise<SessionCredentials> {
  const client = await createRequestClient({ baseUrl });
  await whenLogInMayStart();
  const deviceId = isSomebodyElse(username) ? undefined : await reusableDeviceId();
  console.info(deviceId ? "[Login] Reusing the device of this browser" : "[Login] Asking for a new device");
  const answering = client.loginRequest({
    ...request,
    initial_device_display_name: deviceDisplayName(),
    ...(deviceId ? { device_id: deviceId } : {}),
  });
  // Most of the app comes with them. It runs while the server is busy, so that the next screen needn't wait for it.
  loadSessionSteps().catch(() => undefined);
  const answer = await answering;
  setCurrentSessionUserId(answer.user_id);
  return { userId: answer.user_id, accessToken: answer.access_token, deviceId: answer.device_id };
}

/** The keys here are one user's. Who an e-mail address or a token stands for, only the server's answer tells. */
function isSomebodyElse(username: string | undefined): boolean {
  const owner = deviceStorage.read(LAST_USER_KEY);
  return username !== undefined && owner !== null && !owner.startsWith(`@${username.toLowerCase()}:`);
}

/** A device whose keys are gone can't come back under its old ID. */
async function reusableDeviceId(): Promise<string | undefined> {
  const deviceId = readDurableDeviceId();
  return deviceId && (await hasCryptoStore()) ? deviceId : undefined;
}
