/*
 * Turns the end or failure of a call into a translated sentence for the user. Both functions go
 * from the specific to the general, so the order of their checks decides the result.
 */
import type { MatrixCall } from "matrix-js-sdk";
import { CallDirection, CallErrorCode, CallParty } from "matrix-js-sdk/lib/webrtc/call.js";
import { isRecord } from "../../app/values/isRecord.ts";
import { translate } from "../../text/translate.ts";

type CallEnd = Pick<MatrixCall, "direction" | "hangupParty" | "hangupReason">;

/** Why a call is over. */
export function hangupText({ direction, hangupParty, hangupReason }: CallEnd, connected: boolean): string {
  if (hangupReason === CallErrorCode.UserBusy) return translate("shared.calls.busy");
  if (hangupReason === CallErrorCode.InviteTimeout) return translate("shared.calls.noAnswer");
  if (hangupReason === CallErrorCode.AnsweredElsewhere) return translate("shared.calls.answeredElsewhere");
  // Only a hang-up by the other side before connecting gets past this line. For an outgoing call
  // that means declined, for an incoming one missed.
  if (connected || hangupParty !== CallParty.Remote) return translate("shared.calls.ended");
  return translate(direction === CallDirection.Outbound ? "shared.calls.declined" : "shared.calls.missed");
}

/** The SDK has one code for all trouble with microphone and camera; the browser's own words tell a missing one. */
export function callErrorText(error: unknown): string {
  // Anything that isn't an object gets an empty code, so undefined matches no pattern and ends as
  // the general failure.
  const code = isRecord(error) ? error.code : "";
  const words = `${code} ${String(error)}`;
  // Must precede the check for refusal: a missing device carries the same NoUserMedia code and
  // would be reported as denied access.
  if (/NotFoundError|Requested device not found/i.test(words)) return translate("shared.calls.noDevice");
  const refused =
    code === CallErrorCode.NoUserMedia || /NotAllowedError|Permission denied|capturing media/i.test(words);
  return translate(refused ? "shared.calls.noAccess" : "shared.calls.failed");
}
