import type { Page } from "@playwright/test";
import { backupCodeKeys } from "../../src/security/code/backupCodeNames.ts";

/** The code that the app made on this device and keeps sealed. Reading it leaves the screen and the app as they are. */
export async function keptBackupCode(page: Page, userId: string): Promise<string> {
  return await page.evaluate(
    async ({ account, name }) => {
      const kept = localStorage.getItem(name);
      if (!kept) throw new Error("This device doesn't keep the backup code");
      // oxlint-disable unicorn/consistent-function-scoping -- Only this function travels to the page.
      const bytesOf = (base64: string) => Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0));
      const resultOf = <Result>(request: IDBRequest<Result>) =>
        new Promise<Result>((resolve) => request.addEventListener("success", () => resolve(request.result)));

      let key: CryptoKey;
      if ("webkit" in window) {
        const { value } = await window.callPhone("SealKey", "get", { account, make: false });
        const raw = bytesOf((value as { key: string }).key);
        key = await crypto.subtle.importKey("raw", raw, "AES-GCM", false, ["decrypt"]);
      } else {
        const database = await resultOf(indexedDB.open("wyndlark-seal"));
        key = await resultOf(database.transaction("keys").objectStore("keys").get(account));
        database.close();
      }
      const sealed = bytesOf(JSON.parse(kept).sealed);
      const code = await crypto.subtle.decrypt({ name: "AES-GCM", iv: sealed.slice(0, 12) }, key, sealed.slice(12));
      return new TextDecoder().decode(code);
    },
    { account: userId, name: backupCodeKeys(userId).code },
  );
}
