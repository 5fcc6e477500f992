/*
 * Swaps asking by name for a code to scan, by starting a new request; disabled while one runs.
 */
import { translate } from "../../text/translate.ts";
import type { PhoneSignin } from "./usePhoneSignin.ts";

export function ScanInsteadButton({ signin }: { signin: PhoneSignin }) {
  return (
    <button type="button" className="text-button" disabled={signin.busy} onClick={() => void signin.askForScan()}>
      {translate("auth.phone.scanInstead")}
    </button>
  );
}
