import { useEffect } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { formatDeviceName } from "../../model/devices/deviceNames.ts";
import { translate } from "../../text/translate.ts";
import { type ApproverDevice, listApproverDevices } from "../approval/approverDevices.ts";
import { changeSetup, useSetupStore } from "./setupStore.ts";

const RECENT_MS = 30 * 24 * 3600 * 1000;

/** Looks up the devices that could approve this one, each time a view opens that offers it. */
export function useApproverList(): void {
  const clientReady = useSessionStore((state) => state.clientReady);
  useEffect(() => (clientReady ? loadApprovers() : undefined), [clientReady]);
}

/** Gives the function that drops the answer. */
function loadApprovers(): (() => void) | undefined {
  const client = getClient();
  if (!client) return undefined;
  let dropped = false;
  changeSetup({ approversLoading: true });
  const finish = (approvers: ApproverDevice[] | null) => {
    if (!dropped) changeSetup({ approvers, approversLoading: false });
  };
  listApproverDevices(client).then(finish, () => finish(null));
  return () => {
    dropped = true;
  };
}

/** Not known yet counts as yes. */
export const useApprovalOffered = (): boolean =>
  useSetupStore(({ approvers }) => approvers === null || approvers.length > 0);

/** Whether a device is likely at hand, so that asking it comes before the backup code. */
export function isApproverRecent(approvers: ApproverDevice[] | null, now = Date.now()): boolean {
  return approvers === null || approvers.some(({ lastSeenTs }) => !lastSeenTs || now - lastSeenTs < RECENT_MS);
}

/** What the texts call the device that is asked. */
export function useApproverLabel(): string {
  const approver = useSetupStore(({ approvers }) => approvers?.[0]);
  return approver ? formatDeviceName(approver) : translate("auth.setup.yourOtherDevice");
}
