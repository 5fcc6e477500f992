import {
  type ShowSasCallbacks,
  VerificationPhase,
  type VerificationRequest,
  type Verifier,
} from "matrix-js-sdk/lib/crypto-api/index.js";
import { translate } from "../../text/translate.ts";
import { waitForVerificationPhase } from "./waitForVerificationPhase.ts";

/** Both devices show the same signs, and their owner compares them. */
export const SAS_METHOD = "m.sas.v1";

export interface SasDisplay {
  /** Each with its name. */
  emojis?: [emoji: string, name: string][];
  decimals?: [number, number, number];
}

/** Why the user's other device did not approve this one. */
export function deviceApprovalErrorText(error: unknown): string {
  const reason = String(error instanceof Error ? error.message : error);
  if (/timeout|expired/i.test(reason)) return translate("shared.deviceApproval.expired");
  if (/cancel|declin|m\.user/i.test(reason)) return translate("shared.deviceApproval.cancelled");
  return translate("shared.deviceApproval.failed");
}

export async function waitForSasVerifier(request: VerificationRequest): Promise<Verifier> {
  await waitForVerificationPhase(request, ({ verifier }) => Boolean(verifier));
  if (!request.verifier) throw new Error("Device approval did not start");
  return request.verifier;
}

/** Nothing until both devices have the signs to show. */
export function getSasCallbacks(verifier: Verifier): ShowSasCallbacks | undefined {
  return verifier.getShowSasCallbacks() ?? undefined;
}

export function getSasDisplay({ sas }: ShowSasCallbacks): SasDisplay {
  return { emojis: sas.emoji, decimals: sas.decimal };
}

/** Without a line the other device isn't told, and finds out when the request runs out. */
export async function cancelDeviceApproval(request: VerificationRequest | null | undefined): Promise<void> {
  if (!request || request.phase === VerificationPhase.Done) return;
  try {
    await request.cancel({ reason: "User cancelled", code: "m.user" });
  } catch (error) {
    console.warn("[DeviceApproval] Could not tell the other device:", error);
  }
}
