/*
 * Lists the account's devices and leads from there to details, signing out and adding a device.
 * Everything about the list, including load failures and a removal in progress, lives in
 * useDevices; the page itself only remembers which view or dialog is open. Signing out always
 * passes through askToSignOut, whether it starts from the details or from the group of unused
 * devices. The dialog works on the same list object, so page and dialog see the same error.
 */
import { Plus } from "lucide-react";
import { useState } from "react";
import type { SettingsPageProps } from "../../app/links/settingsPages.ts";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";
import { PageFailure } from "../../app/ui/settings/PageFailure.tsx";
import { PageSpinner } from "../../app/ui/settings/PageSpinner.tsx";
import { PanelHeader } from "../../app/ui/settings/PanelHeader.tsx";
import { SettingsButton } from "../../app/ui/settings/SettingsButton.tsx";
import type { DeviceEntry } from "../../model/devices/deviceEntry.ts";
import { useDevices } from "../../signin/devices/useDevices.ts";
import { translate } from "../../text/translate.ts";
import { DeviceDetails } from "./DeviceDetails.tsx";
import { DeviceGroups } from "./DeviceGroups.tsx";
import { NewDevicePage } from "./NewDevicePage.tsx";
import { SignOutDevicesDialog } from "./SignOutDevicesDialog.tsx";

/** Where the account is signed in. */
export function DevicesPage({ onBack, onClose }: SettingsPageProps) {
  const list = useDevices();
  const [adding, setAdding] = useState(false);
  // The entry as the row handed it over; it is not looked up again in list.devices.
  const [detailed, setDetailed] = useState<DeviceEntry>();
  const [leavingIds, setLeavingIds] = useState<string[]>();

  // Clears what an earlier attempt left behind before the question opens. A removal still pending
  // would make the dialog ask for a password at once.
  function askToSignOut(devices: DeviceEntry[]): void {
    setDetailed(undefined);
    list.setError("");
    list.cancelRemoval();
    setLeavingIds(devices.map((device) => device.deviceId));
  }
  // Runs after a successful removal as well as after a cancelled one, because the dialog closes
  // itself through the same callback.
  function endQuestion(): void {
    setLeavingIds(undefined);
    list.cancelRemoval();
    if (list.error) list.setError("");
  }
  function endAdding(): void {
    setAdding(false);
    // The new device may have signed in by now, so the list is fetched anew.
    void list.refetch();
  }

  // Stands below the hooks, since React needs them called in the same order on each render.
  if (adding) return <NewDevicePage onClose={onClose} onDone={endAdding} />;
  const isEmpty = list.devices.length === 0;
  // A load failure replaces the page only while there are no devices. With devices at hand the
  // list stays and the failure shows beneath it, except while the sign-out dialog is open, which
  // shows list.error itself.
  const trouble = list.error || list.loadFailure;
  return (
    <>
      <PanelHeader title={translate("settings.devices.title")} onBack={onBack} onClose={onClose} />
      {isEmpty && list.loadFailure ? (
        <PageFailure text={list.loadFailure} onRetry={() => void list.refetch()} />
      ) : isEmpty ? (
        <PageSpinner />
      ) : (
        <div className="page page-stack">
          <SettingsButton onClick={() => setAdding(true)}>
            <Plus className="icon s16" aria-hidden />
            {translate("settings.newDevice.title")}
          </SettingsButton>
          <DeviceGroups devices={list.devices} onOpen={setDetailed} onSignOut={askToSignOut} />
          {trouble && !leavingIds && <AlertText>{trouble}</AlertText>}
        </div>
      )}
      {detailed && (
        <DeviceDetails
          device={detailed}
          onClose={() => setDetailed(undefined)}
          onSignOut={() => askToSignOut([detailed])}
        />
      )}
      {leavingIds && <SignOutDevicesDialog deviceIds={leavingIds} list={list} onClose={endQuestion} />}
    </>
  );
}
