import { APP_CONFIG } from "../config.ts";
import { Passwords } from "./plugins.ts";

/** The site that the phone's password manager files the app's entries under. */
const passwordDomain = () => new URL(APP_CONFIG.webAppUrl).host;

/** Fails with the code "CANCELLED" when the user declines. */
export async function savePasswordNatively(id: string, password: string): Promise<void> {
  await Passwords.save({ id, password, domain: passwordDomain() });
}

/** `otherEntry`: the user picked an entry of another name. Nothing: there is none. */
export async function readPasswordNatively(
  id: string,
): Promise<{ password: string } | { otherEntry: true } | undefined> {
  const { password, otherEntry } = await Passwords.get({ id });
  if (password) return { password };
  return otherEntry ? { otherEntry } : undefined;
}
