/*
 * Drives a verification request through acceptance, the start of the sign comparison and its end,
 * and tells the caller of each stage through onUpdate. The side that was asked accepts first; then
 * both wait for an answered phase, settle on one verifier and run it. The returned promise doesn't
 * reject when a step of the verification fails, so callers must read the status.
 */
import {
  type ShowSasCallbacks,
  VerificationPhase,
  type VerificationRequest,
  type Verifier,
  VerifierEvent,
} from "matrix-js-sdk/lib/crypto-api/index.js";
import { pause } from "../../app/waiting/pause.ts";
import {
  deviceApprovalErrorText,
  getSasCallbacks,
  getSasDisplay,
  SAS_METHOD,
  waitForSasVerifier,
} from "./deviceApproval.ts";
import { waitForVerificationPhase } from "./waitForVerificationPhase.ts";

export interface DeviceApprovalUpdate {
  status: "waiting" | "show-sas" | "approved" | "declined" | "failed";
  request: VerificationRequest;
  /** What the user compares on both screens. */
  sas?: ReturnType<typeof getSasDisplay>;
  sasCallbacks?: ShowSasCallbacks;
  error?: string;
}

const HEAD_START_MS = 5000;
/**
 * Done belongs here because the request may be over before this side looks. Cancelled doesn't:
 * waitForVerificationPhase rejects on it.
 */
const ANSWERED = [VerificationPhase.Ready, VerificationPhase.Started, VerificationPhase.Done];

/** Leads one approval from the request to its end, the same way on both devices. Failures come as updates. */
export async function runDeviceApproval(
  request: VerificationRequest,
  onUpdate: (update: DeviceApprovalUpdate) => void,
): Promise<void> {
  const report = (status: DeviceApprovalUpdate["status"], details?: Partial<DeviceApprovalUpdate>) =>
    onUpdate({ status, request, ...details });
  const showSas = (sasCallbacks: ShowSasCallbacks) =>
    report("show-sas", { sas: getSasDisplay(sasCallbacks), sasCallbacks });

  report("waiting");
  try {
    await acceptIfAsked(request);
    await waitForVerificationPhase(request, ({ phase }) => ANSWERED.includes(phase));
    if (request.phase !== VerificationPhase.Done) {
      const verifier = await startSas(request);
      // Listening comes before asking for signs that are already there, so they are found whether
      // they arrived earlier or come later.
      verifier.on(VerifierEvent.ShowSas, showSas);
      verifier.on(VerifierEvent.Cancel, () => report("declined"));
      const shown = getSasCallbacks(verifier);
      if (shown) showSas(shown);
      // Settles only when the verification has ended, so "approved" can't be reported while the
      // user is still comparing.
      await verifier.verify();
    }
    report("approved");
  } catch (error) {
    const { phase, cancellationCode, cancellingUserId, initiatedByMe, otherDeviceId } = request;
    console.error("[DeviceApproval] SAS approval failed:", error, {
      phase,
      cancellationCode,
      cancellingUserId,
      initiatedByMe,
      otherDeviceId,
    });
    const isCancelled = phase === VerificationPhase.Cancelled;
    // After a cancellation this may be the second "declined": the listener's has no text, this one
    // brings the error.
    report(isCancelled ? "declined" : "failed", { error: deviceApprovalErrorText(error) });
  }
}

async function acceptIfAsked(request: VerificationRequest): Promise<void> {
  // Skips a request that is already answered or has an answer on its way, which accept() would
  // refuse.
  const canBeAccepted = request.phase < VerificationPhase.Ready && !request.accepting && !request.declining;
  if (!request.initiatedByMe && canBeAccepted) await request.accept();
}

async function startSas(request: VerificationRequest): Promise<Verifier> {
  // Two starts that cross can end the approval for both, so the device that asked goes first.
  if (!request.initiatedByMe && request.phase === VerificationPhase.Ready) {
    const started = waitForVerificationPhase(request, ({ phase }) => phase !== VerificationPhase.Ready);
    // Goes on as soon as the other side starts, or after 5 seconds without a start. In that case
    // the phase is still Ready and this device starts itself below.
    await Promise.race([started, pause(HEAD_START_MS)]);
  }
  if (request.verifier) return request.verifier;
  if (request.phase === VerificationPhase.Ready) return request.startVerification(SAS_METHOD);
  return waitForSasVerifier(request);
}
