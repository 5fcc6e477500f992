/*
 * Shows the settings home as a side list next to the chosen page, both inside one overlay. Which
 * page is open, and whether the dialog is, lives in a shared store, so other parts of the app can
 * open it too. Steps that leave the current page from the side list or the overlay pass through
 * leave(), which gives the page a chance to ask first.
 */
import { useState } from "react";
import { useSettingsDialogStore } from "../../app/links/settingsDialogStore.ts";
import { PROFILE_SUBPAGES, type SettingsPageId } from "../../app/links/settingsPages.ts";
import { Overlay } from "../../app/ui/Overlay.tsx";
import { translate } from "../../text/translate.ts";
import { useLoadOwnProfile } from "../profile/useLoadOwnProfile.ts";
import { SettingsHome } from "./SettingsHome.tsx";
import { SettingsPageSwitch } from "./SettingsPageSwitch.tsx";
import { SideListFade } from "./SideListFade.tsx";
import { SignOutDialog } from "./signOut/SignOutDialog.tsx";

/** The settings over the app, on a wide window. */
export function SettingsDialog() {
  const { open, page, setPage, close, askFirst } = useSettingsDialogStore();
  // Kept here and not in the store, since the sign-out dialog stands beside the overlay and has
  // its own open state.
  const [signingOut, setSigningOut] = useState(false);
  // With askFirst set, the step is handed over as a callback and happens only if that function
  // calls it. Otherwise it runs at once.
  const leave = (wayOut: () => void) => (askFirst ? askFirst(wayOut) : wayOut());
  // The row of the page already shown does nothing, so it can't raise a needless question.
  const turnTo = (next: SettingsPageId) => next !== page && leave(() => setPage(next));
  useLoadOwnProfile();
  return (
    <>
      <Overlay open={open} onClose={() => leave(close)} title={translate("settings.title")} variant="settings">
        <nav aria-label={translate("settings.title")}>
          <h2>{translate("settings.title")}</h2>
          <SideListFade>
            <SettingsHome
              variant="dialog"
              activePage={page}
              onOpen={turnTo}
              onSignOut={() => leave(() => setSigningOut(true))}
            />
          </SideListFade>
        </nav>
        <section>
          <SettingsPageSwitch
            page={page}
            onBack={PROFILE_SUBPAGES.includes(page) ? () => setPage("profile") : undefined}
            onClose={close}
            onOpen={setPage}
          />
        </section>
      </Overlay>
      <SignOutDialog
        open={signingOut}
        onClose={() => setSigningOut(false)}
        onSetUpBackup={() => setPage("chat-history")}
      />
    </>
  );
}
