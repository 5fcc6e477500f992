/*
 * Shows the account's devices and signs chosen ones out. The view reads the answer cache under
 * KEY, which starts from the kept list and is then filled by fetchDevices; a removal writes its
 * own results to the same place. removeDevices asks the server for a fresh list, narrows the
 * wanted ids to it and tries the deletion. When the server demands a password, the demand stays in
 * pendingRemoval, and a second call with the password continues that same check.
 */
import type { AuthDict, MatrixClient } from "matrix-js-sdk";
import { useState } from "react";
import { answers, useAnswer } from "../../app/client/answers.ts";
import { getClient } from "../../app/client/clientState.ts";
import { requireClient } from "../../app/client/requireClient.ts";
import { readAuthDemand } from "../../app/session/passwordCheck/authDemand.ts";
import { passwordAnswer, providerSessionOf, withPasswordCheck } from "../../app/session/passwordCheck/passwordCheck.ts";
import { PasswordCheckCancelled } from "../../app/session/passwordCheck/passwordCheckStore.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { deviceDisplayName } from "../../app/session/signIn/deviceName.ts";
import { readKeptData, writeKeptData } from "../../app/storage/keptUserData.ts";
import { useLatest } from "../../app/waiting/useLatest.ts";
import {
  type DeviceEntry,
  isRemovableDevice,
  orderDevices,
  readDeviceEntries,
  toDeviceEntry,
} from "../../model/devices/deviceEntry.ts";
import { translate } from "../../text/translate.ts";

/** A sign-out of devices that waits for the account's password. */
interface PendingRemoval {
  /**
   * Comes with the server's refusal and goes back with the password, so that both requests count
   * as one check.
   */
  session?: string;
}

const KEY = ["devices"];

/** The devices of the user's account. The last known list shows until the server answers. */
export function useDevices() {
  const { userId, deviceId, clientReady } = useSessionStore();
  const {
    data: devices = [],
    failureReason,
    refetch,
  } = useAnswer({
    queryKey: KEY,
    queryFn: fetchDevices,
    enabled: clientReady,
    staleTime: 0,
    // Ordered by the same function and device id as a fetched list, so rows that haven't changed
    // keep their places when the answer arrives.
    initialData: () => orderDevices(readDeviceEntries(readKeptData("devices", userId)), deviceId),
  });
  const [error, setError] = useState("");
  const [removing, setRemoving] = useState(false);
  const [pendingRemoval, setPendingRemoval] = useState<PendingRemoval>();
  const removals = useLatest();

  /** Tells whether the devices are signed out. Without a password it may only learn that the server wants one. */
  async function removeDevices(deviceIds: string[], password?: string): Promise<boolean> {
    const client = getClient();
    if (!client || !userId) return false;
    // Turns false once another removal begins or cancelRemoval runs; it's asked again after the
    // waits below.
    const isWanted = removals.begin();
    setRemoving(true);
    setError("");
    try {
      // The list on the screen may be weeks old, and then shows every device as unused.
      const current = await fetchDevices();
      // Kept even if the removal is no longer wanted: it's simply the newer list.
      answers.setQueryData(KEY, current);
      if (!isWanted()) return false;
      const allowed = current.filter(isRemovableDevice);
      // Only ids that the server still lists and that may be removed go on. Asked for A, B and C,
      // with C gone and B not removable, it deletes just A.
      const chosen = allowed.map((device) => device.deviceId).filter((id) => deviceIds.includes(id));
      if (chosen.length === 0) {
        // Nothing left to delete has two causes. A device that is still listed may not be removed,
        // which is an error; one that is gone already is what the user wanted, so the answer is
        // true.
        const inUse = current.some((device) => deviceIds.includes(device.deviceId));
        if (inUse) setError(translate("settings.devices.recentCantSignOut"));
        return !inUse;
      }
      const proof = password ? passwordAnswer(userId, password, pendingRemoval?.session) : undefined;
      const remove = async (proof?: AuthDict | null) =>
        void (await client.deleteMultipleDevices(chosen, proof ?? undefined));
      // Only a demand that names a provider session is met here, by running the same deletion
      // again with the proof from that check. Any other failure goes to the outer catch.
      await remove(proof).catch((failure: unknown) => {
        const demand = readAuthDemand(failure);
        // An account that came through a provider may have no password: then its provider is asked.
        if (!demand || !providerSessionOf(demand)) throw failure;
        return withPasswordCheck(userId)(remove);
      });
      setPendingRemoval(undefined);
      // The deletion has succeeded by now, so a failed reload must not report it as failed. From
      // A, B and C with B chosen, the fallback list is A and C.
      const left = current.filter((device) => !chosen.includes(device.deviceId));
      answers.setQueryData(KEY, await fetchDevices().catch(() => left));
      return true;
    } catch (failure) {
      if (!isWanted() || failure instanceof PasswordCheckCancelled) return false;
      const demand = readAuthDemand(failure);
      // Each flow is a list of stages and one flow is enough, so a single one with the password
      // stage opens the password question. If a password was sent and the demand still comes back,
      // it wasn't accepted; the session of the newest demand replaces the earlier one.
      if (demand?.flows?.some((stages) => stages.includes("m.login.password"))) {
        if (password) setError(translate("settings.devices.wrongPassword"));
        setPendingRemoval({ session: demand.session });
      } else {
        console.error("[Devices] Failed to sign out devices:", failure);
        setError(translate("settings.devices.signOutFailed"));
      }
      return false;
    } finally {
      setRemoving(false);
    }
  }

  // Forgets the question for the password. A deletion already sent isn't called back; only its
  // error is kept from the screen.
  function cancelRemoval(): void {
    removals.drop();
    setPendingRemoval(undefined);
  }

  const loadFailure = failureReason ? translate("settings.devices.loadFailed") : "";
  return { devices, loadFailure, error, setError, removing, pendingRemoval, cancelRemoval, refetch, removeDevices };
}

/**
 * Serves both the query and removeDevices, so each successful load also renews the kept list.
 */
async function fetchDevices(): Promise<DeviceEntry[]> {
  const client = requireClient();
  const deviceId = client.getDeviceId();
  const { devices } = await client.getDevices();
  const entries = devices
    .map(toDeviceEntry)
    .map((device) => (device.deviceId === deviceId ? renamed(client, device) : device));
  const ordered = orderDevices(entries, deviceId);
  writeKeptData("devices", client.getUserId(), ordered);
  return ordered;
}

/** The phone app's name for its device has changed over time: its own entry follows. */
function renamed(client: MatrixClient, device: DeviceEntry): DeviceEntry {
  // Only a listed name made of the brand, one word and a bracketed part gives way; a name of
  // another shape stays. The server is told without waiting, and a failure needs no handling: the
  // old name comes back with the next load and is tried again.
  const displayName = deviceDisplayName();
  const isAppName = displayName.startsWith("Wyndlark App") && /^Wyndlark \w+ \([^)]*\)$/.test(device.displayName);
  if (!isAppName || device.displayName === displayName) return device;
  client.setDeviceDetails(device.deviceId, { display_name: displayName }).catch(() => undefined);
  return { ...device, displayName };
}
