/*
 * Holds the state of the dialog in which this device lets another one in. watchForApprovals feeds
 * requests into the store, approveDevice runs the approval and copies its updates there, and
 * confirmMatch, reportMismatch and declineDevice carry the user's answers back. The store holds
 * one request at a time, and async work compares its own request with that one before it writes,
 * so late results of an older request are dropped.
 */
import {
  type ShowSasCallbacks,
  VerificationPhase,
  type VerificationRequest,
  VerificationRequestEvent,
} from "matrix-js-sdk/lib/crypto-api/index.js";
import { create } from "zustand";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { clearSheetOpenMark } from "../../app/ui/overlay/openSheets.ts";
import { isPhoneSigninFollowOnOpen } from "../../signin/otherDevice/phoneSigninMarks.ts";
import { translate } from "../../text/translate.ts";
import { checkBackupStatus } from "../backup/checkBackupStatus.ts";
import { backUpRoomKeys } from "../cryptoMachine.ts";
import { cancelDeviceApproval, type SasDisplay } from "./deviceApproval.ts";
import { fetchDeviceLabel } from "./fetchDeviceLabel.ts";
import { type DeviceApprovalUpdate, runDeviceApproval } from "./runDeviceApproval.ts";
import { watchIncomingDeviceApprovals } from "./watchIncomingDeviceApprovals.ts";

interface IncomingApproval {
  /** Another device of the account that asks to read the chats. The dialog is open while there is one. */
  request: VerificationRequest | null;
  deviceLabel: string | null;
  status: DeviceApprovalUpdate["status"];
  /** The user allowed it, or had let that device in a moment before. */
  started: boolean;
  sas: SasDisplay | null;
  sasCallbacks: ShowSasCallbacks | null;
  error: string;
}

const NOBODY: IncomingApproval = {
  request: null,
  deviceLabel: null,
  status: "waiting",
  started: false,
  sas: null,
  sasCallbacks: null,
  error: "",
};

const SHOW_APPROVED_MS = 1200;

export const useIncomingApproval = create<IncomingApproval>(() => NOBODY);

/**
 * Compares by identity, so it also turns false once the store is back to NOBODY.
 */
const isCurrent = (request: VerificationRequest) => useIncomingApproval.getState().request === request;

/** Shows every device that asks, once the client's encryption runs. Gives the function that ends the watch. */
export function watchForApprovals(): () => void {
  const client = getClient();
  const stop = client && watchIncomingDeviceApprovals(client, showRequest);
  return () => {
    stop?.();
    useIncomingApproval.setState(NOBODY);
  };
}

function showRequest(request: VerificationRequest): void {
  // Starting from NOBODY clears the signs, error and started flag of an earlier request, which
  // this one replaces even if it was still under way.
  useIncomingApproval.setState({ ...NOBODY, request });
  clearSheetOpenMark("phone-signin-follow-on");
  void showDeviceLabel(request);
  // Another device has answered, or the one that asked has given up.
  request.on(VerificationRequestEvent.Change, () => {
    // Only closes a dialog the user hasn't acted on. Once started, runDeviceApproval reports the
    // cancellation, and the dialog stays open to show it.
    if (
      request.phase === VerificationPhase.Cancelled &&
      isCurrent(request) &&
      !useIncomingApproval.getState().started
    ) {
      useIncomingApproval.setState(NOBODY);
    }
  });
  if (isPhoneSigninFollowOnOpen()) void approveDevice();
}

async function showDeviceLabel(request: VerificationRequest): Promise<void> {
  const deviceLabel = request.otherDeviceId ? await fetchDeviceLabel(request.otherDeviceId) : null;
  if (isCurrent(request)) useIncomingApproval.setState({ deviceLabel });
}

/** The user still compares both screens. */
export async function approveDevice(): Promise<void> {
  const { request, started } = useIncomingApproval.getState();
  if (!request || started) return;
  // Set before anything is awaited, so a second press finds it and returns instead of running the
  // same approval twice.
  useIncomingApproval.setState({ started: true });
  // Not awaited: a slow or failed backup must not hold up the approval.
  backUpLatestKeys();
  await runDeviceApproval(request, ({ status, sas, sasCallbacks, error }) => {
    if (!isCurrent(request)) return;
    // Each update replaces all four fields. "approved" comes without signs, for example, so those
    // of "show-sas" are gone by then.
    useIncomingApproval.setState({ status, sas: sas ?? null, sasCallbacks: sasCallbacks ?? null, error: error ?? "" });
    if (status === "approved") void finishApproval(request);
  });
}

/** The other device reads the history from the backup, for which the keys of the last few seconds else wait some more. */
function backUpLatestKeys(): void {
  const client = getClient();
  if (!client) return;
  backUpRoomKeys(client).catch((error: unknown) =>
    console.warn("[DeviceApproval] The latest keys wait for the next backup:", error),
  );
}

async function finishApproval(request: VerificationRequest): Promise<void> {
  // The timer starts before the backup check, so the dialog closes after 1.2 seconds however long
  // the server takes. A request that came in meanwhile keeps its dialog.
  setTimeout(() => {
    if (isCurrent(request)) useIncomingApproval.setState(NOBODY);
  }, SHOW_APPROVED_MS);
  const client = getClient();
  const status = client && (await checkBackupStatus(client));
  if (status?.checked) useSessionStore.getState().setBackupStatus(status);
}

export async function declineDevice(): Promise<void> {
  const { request } = useIncomingApproval.getState();
  // Cleared before the cancellation, so the "declined" that a running approval then reports is
  // ignored and the dialog stays closed.
  useIncomingApproval.setState(NOBODY);
  await cancelDeviceApproval(request);
}

export async function confirmMatch(): Promise<void> {
  const { request, sasCallbacks } = useIncomingApproval.getState();
  try {
    // A success changes nothing here; the next status comes through approveDevice's updates once
    // the verification ends.
    await sasCallbacks?.confirm();
  } catch (error) {
    console.error("[DeviceApproval] The match could not be confirmed:", error);
    if (!request || !isCurrent(request)) return;
    useIncomingApproval.setState({ status: "failed", error: translate("shared.deviceApproval.failed") });
  }
}

export function reportMismatch(): void {
  // The callbacks live in the state, so they must be called before it is cleared.
  useIncomingApproval.getState().sasCallbacks?.mismatch();
  useIncomingApproval.setState(NOBODY);
}
