import { deviceStorage } from "../storage/quietStorage.ts";

/** Where the running session's credentials lie in local storage, as plain text, beside the session store's own record. */
export const CREDENTIAL_KEYS = {
  accessToken: "wyndlark_access_token",
  deviceId: "wyndlark_device_id",
  userId: "wyndlark_user_id",
  homeserver: "wyndlark_hs_base_url",
} as const;

export interface Credentials {
  accessToken: string;
  deviceId: string;
  userId: string;
  homeserver: string;
}

export function writeCredentials({ accessToken, deviceId, userId, homeserver }: Credentials): void {
  deviceStorage.write(CREDENTIAL_KEYS.deviceId, deviceId);
  deviceStorage.write(CREDENTIAL_KEYS.userId, userId);
  deviceStorage.write(CREDENTIAL_KEYS.homeserver, homeserver);
  // Last: a new token is what other tabs go by.
  deviceStorage.write(CREDENTIAL_KEYS.accessToken, accessToken);
}

/** All four, or nothing. */
export function readCredentials(): Credentials | undefined {
  const accessToken = deviceStorage.read(CREDENTIAL_KEYS.accessToken);
  const deviceId = deviceStorage.read(CREDENTIAL_KEYS.deviceId);
  const userId = deviceStorage.read(CREDENTIAL_KEYS.userId);
  const homeserver = deviceStorage.read(CREDENTIAL_KEYS.homeserver);
  return accessToken && deviceId && userId && homeserver ? { accessToken, deviceId, userId, homeserver } : undefined;
}

export function removeCredentials(): void {
  deviceStorage.remove(...Object.values(CREDENTIAL_KEYS));
}
