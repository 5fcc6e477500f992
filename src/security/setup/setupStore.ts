import type { ShowSasCallbacks, VerificationRequest } from "matrix-js-sdk/lib/crypto-api/index.js";
import { create } from "zustand";
import type { ApproverDevice } from "../approval/approverDevices.ts";
import type { SasDisplay } from "../approval/deviceApproval.ts";
import type { DeviceApprovalUpdate } from "../approval/runDeviceApproval.ts";

export type SetupStep = "checking" | "auto" | "restore" | "approval" | "forgot" | "create" | "recovery-key" | "ready";

export interface SetupState {
  step: SetupStep;
  /** The text in the restore form, or the new backup password. */
  passphrase: string;
  confirmation: string;
  /** The new backup code, while it waits to be saved by hand. */
  recoveryCode: string;
  savedConfirmed: boolean;
  /** The user went on from a code that no password stands beside: now it can come into force. */
  codeSaved: boolean;
  remember: boolean;
  /** The user gave up the old backup. */
  resetMode: boolean;
  resetConfirmOpen: boolean;
  /** The user does without the device that has the account's identity: this one makes another. */
  identityGivenUp: boolean;
  approvalRequest: VerificationRequest | null;
  approvalStatus: DeviceApprovalUpdate["status"] | "idle" | "requesting";
  sas: SasDisplay | null;
  sasCallbacks: ShowSasCallbacks | null;
  /** Null before the first load and after a failed one. */
  approvers: ApproverDevice[] | null;
  approversLoading: boolean;
  enterFormOpen: boolean;
  /** The password manager gave another entry than the backup code's. */
  otherEntryPicked: boolean;
  errorText: string;
  busy: boolean;
  /** The last view leaves by itself. */
  readyToLeave: boolean;
  readyKind: "already" | "loaded" | "created";
}

export const INITIAL_SETUP: SetupState = {
  step: "checking",
  passphrase: "",
  confirmation: "",
  recoveryCode: "",
  savedConfirmed: false,
  codeSaved: false,
  remember: true,
  resetMode: false,
  resetConfirmOpen: false,
  identityGivenUp: false,
  approvalRequest: null,
  approvalStatus: "idle",
  sas: null,
  sasCallbacks: null,
  approvers: null,
  approversLoading: false,
  enterFormOpen: false,
  otherEntryPicked: false,
  errorText: "",
  busy: false,
  readyToLeave: false,
  readyKind: "already",
};

/** How far the set-up screen has come. It begins anew each time the screen opens, and keeps nothing. */
export const useSetupStore = create<SetupState>(() => INITIAL_SETUP);

export const setup = useSetupStore.getState;
export const changeSetup = (change: Partial<SetupState>): void => useSetupStore.setState(change);
