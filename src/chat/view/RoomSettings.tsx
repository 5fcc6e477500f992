import type { ComponentProps } from "react";
import { ContactDetail } from "../../people/contacts/detail/ContactDetail.tsx";
import { RoomSettingsPanel } from "../../rooms/settings/RoomSettingsPanel.tsx";

/** A chat's settings, with what the contacts show of each member. */
export function RoomSettings(props: Omit<ComponentProps<typeof RoomSettingsPanel>, "Profile">) {
  return <RoomSettingsPanel {...props} Profile={ContactDetail} />;
}
