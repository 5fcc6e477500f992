/*
 * Offers a settings row that closes the settings, goes to the chats and starts the tour again.
 */
import { Compass } from "lucide-react";
import { useNavigate } from "react-router";
import { restartTour } from "../../agents/onboarding/saveOnboarding.ts";
import { useSettingsDialogStore } from "../../app/links/settingsDialogStore.ts";
import { SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import { useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";
import { translate } from "../../text/translate.ts";

/** Shows the user around once more. The tour is about agents: where there can be none, there is no tour. */
export function TourRestartRow() {
  // Only "unavailable" hides the row; in any other state, it stays.
  const hasAgents = useMyAgentsStore((state) => state.status !== "unavailable");
  const { askFirst, close } = useSettingsDialogStore();
  const navigate = useNavigate();
  // Stands after the hooks, which React needs to be called in the same order on each render.
  if (!hasAgents) return null;
  // The order matters: the dialog goes first so it doesn't cover the tour, and the tour waits for
  // the navigation to the chats.
  async function start(): Promise<void> {
    close();
    await navigate("/chats");
    restartTour();
  }
  return (
    <SettingsRow
      icon={Compass}
      label={translate("auth.onboarding.tourRow")}
      onClick={() => (askFirst ? askFirst(() => void start()) : void start())}
      testId="settings-row-tour"
    />
  );
}
