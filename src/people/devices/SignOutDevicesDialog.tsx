/*
 * Confirms the sign-out of one or more devices and carries it out through the shared device list.
 * The first submit goes without a password; if the list then reports a pending removal, the same
 * dialog shows a password field and the next submit sends it. The dialog closes once removeDevices
 * reports success, and otherwise stays open with the error or the password field.
 */
import { type FormEvent, useState } from "react";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { DialogActions } from "../../app/ui/DialogActions.tsx";
import { Overlay } from "../../app/ui/Overlay.tsx";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";
import { LabeledInput } from "../../app/ui/settings/LabeledInput.tsx";
import type { useDevices } from "../../signin/devices/useDevices.ts";
import { translate } from "../../text/translate.ts";

interface SignOutDevicesDialogProps {
  deviceIds: string[];
  /**
   * The page's own useDevices result, not a second call of the hook, which would have its own
   * pending removal and error.
   */
  list: ReturnType<typeof useDevices>;
  onClose(): void;
}

/** Asks before devices are signed out, and for the password once the server wants it. */
export function SignOutDevicesDialog({ deviceIds, list, onClose }: SignOutDevicesDialogProps) {
  // Kept only in this component, so it is gone once the dialog closes.
  const [password, setPassword] = useState("");
  // Derived from the list on each render, so the dialog changes form by itself when the server
  // asks for the password.
  const wantsPassword = Boolean(list.pendingRemoval);

  async function submit(event: FormEvent): Promise<void> {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    if (await list.removeDevices(deviceIds, wantsPassword ? password : undefined)) onClose();
  }

  // The confirm button is the form's submit button, so Enter in the password field works too. It
  // stays disabled while a wanted password is empty.
  return (
    <Overlay open onClose={onClose} title={translate("settings.devices.confirm.title")} variant="confirm">
      <form className="dialog" onSubmit={(event) => void submit(event)}>
        <h2>{translate("settings.devices.confirm.heading", { count: deviceIds.length })}</h2>
        <p className="words">{translate(`settings.devices.confirm.${wantsPassword ? "passwordBody" : "body"}`)}</p>
        <div className="grid *:mt-3">
          {wantsPassword && (
            <LabeledInput
              id="devices-password"
              label={translate("settings.devices.confirm.password")}
              type="password"
              autoComplete="current-password"
              autoFocus
              value={password}
              onChange={setPassword}
            />
          )}
          {list.error && <AlertText>{list.error}</AlertText>}
        </div>
        <DialogActions>
          <ActionButton onClick={onClose}>{translate("settings.cancel")}</ActionButton>
          <ActionButton type="submit" tone="danger" busy={list.removing} disabled={wantsPassword && !password}>
            {translate("settings.devices.confirm.confirm")}
          </ActionButton>
        </DialogActions>
      </form>
    </Overlay>
  );
}
