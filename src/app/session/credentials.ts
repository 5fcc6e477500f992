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

export function writeCredentials(credentials: Credentials): void {
  localStorage.setItem(CREDENTIAL_KEYS.accessToken, credentials.accessToken);
  localStorage.setItem(CREDENTIAL_KEYS.deviceId, credentials.deviceId);
  localStorage.setItem(CREDENTIAL_KEYS.userId, credentials.userId);
  localStorage.setItem(CREDENTIAL_KEYS.homeserver, credentials.homeserver);
}

/** All four, or nothing. */
export function readCredentials(): Credentials | undefined {
  try {
    const accessToken = localStorage.getItem(CREDENTIAL_KEYS.accessToken);
    const deviceId = localStorage.getItem(CREDENTIAL_KEYS.deviceId);
    const userId = localStorage.getItem(CREDENTIAL_KEYS.userId);
    const homeserver = localStorage.getItem(CREDENTIAL_KEYS.homeserver);
    return accessToken && deviceId && userId && homeserver ? { accessToken, deviceId, userId, homeserver } : undefined;
  } catch {
    return undefined;
  }
}

export function removeCredentials(): void {
  for (const key of Object.values(CREDENTIAL_KEYS)) {
    try {
      localStorage.removeItem(key);
    } catch {
      // Nothing is kept where storage is blocked.
    }
  }
}
