/*
 * Runs the approval of this device by another one, from the request to the arrival of the keys.
 * startApprovalStep sends the request and passes its updates to follow, which mirrors them into
 * the set-up store; after an approval it waits for the keys, then finishes or returns to the
 * restore step. Two guards keep late answers out: the approvals token covers the time before a
 * request exists, and the comparison with the store's approvalRequest covers the time after.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { requireClient } from "../../app/client/requireClient.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { latestOf } from "../../app/waiting/latest.ts";
import { pause } from "../../app/waiting/pause.ts";
import { translate } from "../../text/translate.ts";
import { cancelDeviceApproval } from "../approval/deviceApproval.ts";
import { requestDeviceApproval } from "../approval/requestDeviceApproval.ts";
import { type DeviceApprovalUpdate, runDeviceApproval } from "../approval/runDeviceApproval.ts";
import { holdsPublishedIdentity } from "../backup/accountIdentity.ts";
import { checkBackupStatus } from "../backup/checkBackupStatus.ts";
import { finishSetup } from "./finishSetup.ts";
import { changeSetup, setup } from "./setupStore.ts";

/**
 * With the pause below, 20 reads wait 20 × 500 ms = 10 seconds in all, plus the time that the
 * checks themselves take.
 */
const KEY_READS = 20;
const KEY_READ_WAIT_MS = 500;

const NO_APPROVAL = { approvalRequest: null, approvalStatus: "idle", sas: null, sasCallbacks: null } as const;

/** A request that is still on its way when the user goes back, or asks again, no longer counts. */
const approvals = latestOf();

/** Asks another device of the account for the history, and follows the approval to its end. */
export async function startApprovalStep(): Promise<void> {
  // Read before the next line sets it to null; otherwise the earlier request could no longer be
  // cancelled below.
  const { approvalRequest } = setup();
  changeSetup({ ...NO_APPROVAL, approvalStatus: "requesting", errorText: "", step: "approval" });
  const isLatest = approvals.begin();
  try {
    const client = requireClient();
    // Whoever hears of two requests at a time ends both.
    await cancelDeviceApproval(approvalRequest);
    if (!isLatest()) return;
    const request = await requestDeviceApproval(client);
    // The user left, or asked again, while the request was being sent. It isn't in the store yet,
    // so cancelApprovalStep couldn't find it, and it must be ended here.
    if (!isLatest()) {
      await cancelDeviceApproval(request);
      return;
    }
    // Must come before runDeviceApproval, because follow ignores updates whose request isn't the
    // one in the store.
    changeSetup({ approvalRequest: request });
    void runDeviceApproval(request, (update) => void follow(client, update));
  } catch (error) {
    console.error("[SecureSession] Device approval request failed:", error);
    // A failure of an outdated attempt is logged but not shown, as the screen now belongs to
    // something else.
    if (!isLatest()) return;
    const errorText = error instanceof Error ? error.message : translate("auth.setup.approvalFailed");
    changeSetup({ approvalStatus: "failed", errorText });
  }
}

async function follow(client: MatrixClient, { request, status, sas, sasCallbacks, error }: DeviceApprovalUpdate) {
  const isCurrent = () => setup().approvalRequest === request;
  if (!isCurrent()) return;
  // Fields that an update leaves out are emptied, so the codes and callbacks of an earlier stage
  // don't linger.
  changeSetup({ approvalStatus: status, sas: sas ?? null, sasCallbacks: sasCallbacks ?? null, errorText: error ?? "" });
  if (status !== "approved") return;

  const hasKeys = await waitForKeys(client, isCurrent);
  // The wait may have ended because the user went back, in which case the screen must not be
  // changed any more.
  if (!isCurrent()) return;
  if (hasKeys) {
    await finishSetup("loaded");
    return;
  }
  const { hasBackup } = useSessionStore.getState().backupStatus;
  const errorText = translate(hasBackup ? "auth.setup.deviceHasNoChats" : "auth.setup.createFailed");
  changeSetup({ ...NO_APPROVAL, step: "restore", errorText });
}

/** The other device sends them after the approval, when it has them: the backup's, or those that a first backup needs. */
async function waitForKeys(client: MatrixClient, isCurrent: () => boolean): Promise<boolean> {
  for (let read = 0; read < KEY_READS && isCurrent(); read += 1) {
    const { isTrusted, checked, hasBackup } = await checkBackupStatus(client);
    if (isTrusted) return true;
    // With no backup, the published identity is enough to go on. It counts only when the check
    // really took place, and a failed lookup is taken as "not yet", so the loop tries again.
    if (checked && !hasBackup && (await holdsPublishedIdentity(client).catch(() => false))) return true;
    await pause(KEY_READ_WAIT_MS);
  }
  return false;
}

/**
 * The order matters: drop outdates a request still being sent, the request is read before it is
 * cleared, and the store is cleared before the cancelling. Updates that the cancelling brings
 * about then no longer match in follow and can't overwrite errorText.
 */
export async function cancelApprovalStep(errorText = ""): Promise<void> {
  approvals.drop();
  const { approvalRequest } = setup();
  changeSetup({ ...NO_APPROVAL, errorText, step: "restore" });
  await cancelDeviceApproval(approvalRequest);
}

export async function confirmMatch(): Promise<void> {
  try {
    await setup().sasCallbacks?.confirm();
  } catch (error) {
    console.error("[SecureSession] The match could not be confirmed:", error);
    await cancelApprovalStep(translate("shared.deviceApproval.failed"));
  }
}

export async function reportMismatch(): Promise<void> {
  // Told first, since cancelApprovalStep empties sasCallbacks.
  setup().sasCallbacks?.mismatch();
  await cancelApprovalStep();
}
