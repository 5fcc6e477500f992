import { isRecord } from "../app/isRecord.ts";
import { isNativeApp } from "../app/platform.ts";

/** Some browsers let a page keep a password with them, and ask for it again. */
export const hasBrowserPasswords = (): boolean => !isNativeApp() && "PasswordCredential" in window;

/** Has the user pick one of the passwords kept for this site; gives it when it is the entry asked for. */
export async function readBrowserPassword(entry: string): Promise<string | undefined> {
  const request = { password: true, mediation: "optional" as const };
  const credential: unknown = await navigator.credentials.get(request);
  if (!isRecord(credential) || credential.id !== entry) return undefined;
  return typeof credential.password === "string" ? credential.password : undefined;
}
