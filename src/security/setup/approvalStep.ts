import type { MatrixClient } from "matrix-js-sdk";
import { requireClient } from "../../app/client/requireClient.ts";
import { latestOf } from "../../app/waiting/latest.ts";
import { pause } from "../../app/waiting/pause.ts";
import { translate } from "../../text/translate.ts";
import { cancelDeviceApproval } from "../approval/deviceApproval.ts";
import { requestDeviceApproval } from "../approval/requestDeviceApproval.ts";
import { type DeviceApprovalUpdate, runDeviceApproval } from "../approval/runDeviceApproval.ts";
import { checkBackupStatus } from "../backup/checkBackupStatus.ts";
import { finishSetup } from "./finishSetup.ts";
import { changeSetup, setup } from "./setupStore.ts";

const KEY_READS = 20;
const KEY_READ_WAIT_MS = 500;

const NO_APPROVAL = { approvalRequest: null, approvalStatus: "idle", sas: null, sasCallbacks: null } as const;

/** A request that is still on its way when the user goes back, or asks again, no longer counts. */
const approvals = latestOf();

/** Asks another device of the account for the history, and follows the approval to its end. */
export async function startApprovalStep(): Promise<void> {
  changeSetup({ ...NO_APPROVAL, approvalStatus: "requesting", errorText: "", step: "approval" });
  const isLatest = approvals.begin();
  try {
    const client = requireClient();
    const request = await requestDeviceApproval(client);
    if (!isLatest()) {
      await cancelDeviceApproval(request);
      return;
    }
    changeSetup({ approvalRequest: request });
    void runDeviceApproval(request, (update) => void follow(client, update));
  } catch (error) {
    console.error("[SecureSession] Device approval request failed:", error);
    if (!isLatest()) return;
    const errorText = error instanceof Error ? error.message : translate("auth.setup.approvalFailed");
    changeSetup({ approvalStatus: "failed", errorText });
  }
}

async function follow(client: MatrixClient, { request, status, sas, sasCallbacks, error }: DeviceApprovalUpdate) {
  const isCurrent = () => setup().approvalRequest === request;
  if (!isCurrent()) return;
  changeSetup({ approvalStatus: status, sas: sas ?? null, sasCallbacks: sasCallbacks ?? null, errorText: error ?? "" });
  if (status !== "approved") return;

  const hasKey = await waitForBackupKey(client, isCurrent);
  if (!isCurrent()) return;
  if (hasKey) await finishSetup("loaded");
  else changeSetup({ ...NO_APPROVAL, step: "restore", errorText: translate("auth.setup.deviceHasNoChats") });
}

/** The other device sends the backup's key after the approval, when it has it. */
async function waitForBackupKey(client: MatrixClient, isCurrent: () => boolean): Promise<boolean> {
  for (let read = 0; read < KEY_READS && isCurrent(); read += 1) {
    if ((await checkBackupStatus(client)).isTrusted) return true;
    await pause(KEY_READ_WAIT_MS);
  }
  return false;
}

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
  setup().sasCallbacks?.mismatch();
  await cancelApprovalStep();
}
