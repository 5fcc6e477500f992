import { isNativeApp } from "../../app/platform.ts";
import { isRecord } from "../../app/values/isRecord.ts";

declare global {
  interface Window {
    /** Chromium's own; others have no such thing. */
    PasswordCredential?: new (entry: { id: string; name: string; password: string }) => Credential;
  }
}

/** Some browsers let a page keep a password with them, and ask for it again. */
export const hasBrowserPasswords = (): boolean => !isNativeApp() && "PasswordCredential" in window;

/** Has the user pick one of the passwords kept for this site; gives it when it is the entry asked for. */
export async function readBrowserPassword(entry: string): Promise<string | undefined> {
  const request = { password: true, mediation: "optional" as const };
  const credential: unknown = await navigator.credentials.get(request);
  if (!isRecord(credential) || credential.id !== entry) return undefined;
  return typeof credential.password === "string" ? credential.password : undefined;
}

/** Asks the browser to keep a password. Whether the user agreed, it doesn't tell. */
export async function saveBrowserPassword(entry: string, password: string): Promise<void> {
  if (!window.PasswordCredential) throw new Error("This browser takes no passwords from a page");
  await navigator.credentials.store(new window.PasswordCredential({ id: entry, name: entry, password }));
}
