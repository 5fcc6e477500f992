/*
 * Draws one settings row whose switch mirrors the remember flag in the set-up store. Flipping it
 * saves no key by itself: saveCodeAndContinue reads the flag when the user goes on, and
 * startResetForm turns it back on.
 */
import { CardGroup, SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import { ToggleSwitch } from "../../app/ui/settings/ToggleSwitch.tsx";
import { translate } from "../../text/translate.ts";
import { changeSetup, useSetupStore } from "./setupStore.ts";

/** Whether this device keeps the key, so that the password alone opens the history here. */
export function RememberRow() {
  const remember = useSetupStore((state) => state.remember);
  return (
    <CardGroup>
      <SettingsRow
        label={translate("auth.setup.remember")}
        sub={translate("auth.setup.rememberHint")}
        trailing={
          <ToggleSwitch
            checked={remember}
            onChange={(checked) => changeSetup({ remember: checked })}
            label={translate("auth.setup.remember")}
            testId="checkbox-remember-recovery"
          />
        }
      />
    </CardGroup>
  );
}
