/*
 * A button with three dots that opens a small menu, whose entries hand a page ID to the caller.
 * The pressed button itself is the state: it says that the menu is open and also where to place
 * it.
 */
import { Ban, Ellipsis, Trash2 } from "lucide-react";
import { useState } from "react";
import type { SettingsPageId } from "../../app/links/settingsPages.ts";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { Overlay } from "../../app/ui/Overlay.tsx";
import { translate } from "../../text/translate.ts";

/** Leads to the pages that lie behind the profile. */
export function ProfileMenu({ onOpen }: { onOpen(page: SettingsPageId): void }) {
  // Null means closed. No separate flag exists that could disagree with the anchor.
  const [anchor, setAnchor] = useState<Element | null>(null);
  const title = translate("settings.profile.moreOptions");
  // Closes the menu before handing over, because the caller may not leave at once: ProfilePage
  // first asks about an unsaved name.
  function open(page: SettingsPageId): void {
    setAnchor(null);
    onOpen(page);
  }
  return (
    <>
      <IconButton
        icon={Ellipsis}
        label={title}
        aria-expanded={Boolean(anchor)}
        onClick={(event) => setAnchor(event.currentTarget)}
      />
      <Overlay open={Boolean(anchor)} onClose={() => setAnchor(null)} title={title} variant="context" anchor={anchor}>
        <button type="button" className="menu-entry" onClick={() => open("blocked")}>
          <Ban className="icon" aria-hidden />
          {translate("settings.profile.blockedPeople")}
        </button>
        <button type="button" className="menu-entry danger" onClick={() => open("delete-account")}>
          <Trash2 className="icon" aria-hidden />
          {translate("settings.profile.deleteAccount")}
        </button>
      </Overlay>
    </>
  );
}
