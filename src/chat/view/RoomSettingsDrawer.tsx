/*
 * Shows a chat's settings in an overlay once their module is there, and nothing before. The panel
 * reports when it enters or leaves a subpage, and the overlay turns from a drawer into a page and
 * back.
 */
import { useState } from "react";
import { Overlay } from "../../app/ui/Overlay.tsx";
import { lazyModule } from "../../app/waiting/lazyModule.ts";
import { translate } from "../../text/translate.ts";

const usePanel = lazyModule(() => import("./RoomSettings.tsx"));

interface RoomSettingsDrawerProps {
  roomId: string;
  /** Whose profile opens at once. */
  member?: string;
  onClose(): void;
  onSearch(): void;
  onMedia(): void;
  showError(text: string): void;
}

/** A chat's settings over the page, loaded on first use. */
export function RoomSettingsDrawer({ showError, ...props }: RoomSettingsDrawerProps) {
  // A given member's profile is a subpage, so the overlay starts as a page. This is read on mount
  // only; another member needs a new key, which the chat provides.
  const [onSubpage, setOnSubpage] = useState(Boolean(props.member));
  const { loaded } = usePanel(() => {
    props.onClose();
    showError(translate("chats.notLoaded"));
  });
  if (!loaded) return null;
  return (
    <Overlay
      open
      onClose={props.onClose}
      title={translate("chats.view.roomSettings")}
      variant={onSubpage ? "page" : "drawer"}
      className="room-settings"
    >
      <loaded.RoomSettings {...props} onSubpageChange={setOnSubpage} />
    </Overlay>
  );
}
