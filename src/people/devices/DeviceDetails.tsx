/*
 * Shows one device in a dialog, with its name and its ID in full, and offers to sign it out if
 * isRemovableDevice allows that. The dialog signs nothing out itself: onSignOut passes the wish to
 * the page, which then asks for confirmation. It keeps no state, so the page decides when it opens
 * and closes.
 */
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { DialogActions } from "../../app/ui/DialogActions.tsx";
import { Overlay } from "../../app/ui/Overlay.tsx";
import { CardGroup, SettingsFootnote, SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import { type DeviceEntry, isRemovableDevice } from "../../model/devices/deviceEntry.ts";
import { translate } from "../../text/translate.ts";
import { DeviceSummary } from "./DeviceRow.tsx";

interface DeviceDetailsProps {
  device: DeviceEntry;
  onClose(): void;
  onSignOut(): void;
}

export function DeviceDetails({ device, onClose, onSignOut }: DeviceDetailsProps) {
  // Decides between the sign-out button and the note. A device that is neither removable nor the
  // current one gets the note in place of the button; the current one never gets the note.
  const removable = isRemovableDevice(device);
  return (
    <Overlay open onClose={onClose} title={translate("settings.devices.details.title")}>
      <div className="dialog">
        <div className="settings-row mb-4 p-0">
          <DeviceSummary device={device} large />
        </div>
        <CardGroup>
          <SettingsRow
            label={translate("settings.devices.details.appName")}
            sub={<span className="line-clamp-3">{device.displayName}</span>}
          />
          <SettingsRow
            label={translate("settings.devices.details.deviceId")}
            sub={<span className="line-clamp-3 font-code select-all">{device.deviceId}</span>}
          />
        </CardGroup>
        {!removable && !device.isCurrent && (
          <SettingsFootnote>{translate("settings.devices.details.recentNote")}</SettingsFootnote>
        )}
        <DialogActions>
          <ActionButton onClick={onClose}>{translate("settings.devices.details.close")}</ActionButton>
          {removable && (
            <ActionButton tone="danger" onClick={onSignOut}>
              {translate("settings.devices.details.signOut")}
            </ActionButton>
          )}
        </DialogActions>
      </div>
    </Overlay>
  );
}
