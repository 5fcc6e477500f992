import { useCallback, useEffect, useState } from "react";
import { useProfileSheetStore } from "../../model/people/profileSheetStore.ts";

const forgetAskedProfile = () => useProfileSheetStore.getState().clear();

/** Whether a chat's settings are open: from its header, or on the `member` whose picture was pressed in a bubble. */
export function useSettingsPanel(roomId: string) {
  const [opened, setOpened] = useState(false);
  const member = useProfileSheetStore(({ asked }) => (asked?.roomId === roomId ? asked.userId : undefined));
  useEffect(() => forgetAskedProfile, []);
  const open = useCallback(() => setOpened(true), []);
  function close(): void {
    setOpened(false);
    forgetAskedProfile();
  }
  return { isOpen: opened || member !== undefined, member, open, close };
}
