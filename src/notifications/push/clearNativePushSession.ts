import { Push } from "../../app/native/plugins.ts";
import { IS_IOS, IS_NATIVE_APP } from "../../app/platform.ts";

/** Takes the account's notifications off the phone's screen, and its token from the side that fetches them. */
export function clearNativePushSession(): void {
  // An older app lacks these calls, and has nothing to clear then.
  if (IS_NATIVE_APP) Push.clearAll().catch(() => undefined);
  if (IS_IOS) Push.clearSession().catch(() => undefined);
}
