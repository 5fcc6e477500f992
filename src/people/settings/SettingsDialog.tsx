import { useState } from "react";
import { useSettingsDialogStore } from "./settingsDialogStore.ts";
import { Overlay } from "../../app/ui/Overlay.tsx";
import { translate } from "../../text/translate.ts";
import { LanguagePage } from "./LanguagePage.tsx";
import { SettingsHome } from "./SettingsHome.tsx";
import { SignOutDialog } from "./SignOutDialog.tsx";

/** The settings over the app, on a wide window. */
export function SettingsDialog() {
  const open = useSettingsDialogStore((state) => state.open);
  const setPage = useSettingsDialogStore((state) => state.setPage);
  const close = useSettingsDialogStore((state) => state.close);
  const [signingOut, setSigningOut] = useState(false);
  return (
    <>
      <Overlay open={open} onClose={close} title={translate("settings.title")} variant="settings">
        <nav aria-label={translate("settings.title")}>
          <h2>{translate("settings.title")}</h2>
          <SettingsHome variant="dialog" activePage="language" onOpen={setPage} onSignOut={() => setSigningOut(true)} />
        </nav>
        <section>
          <LanguagePage onClose={close} />
        </section>
      </Overlay>
      <SignOutDialog open={signingOut} onClose={() => setSigningOut(false)} />
    </>
  );
}
