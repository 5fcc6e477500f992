import { useProfileStore } from "../../../model/people/profileStore.ts";
import { translate } from "../../../text/translate.ts";

/** The user, who leads every team that they make: their name, and how the lead's card is headed. */
export function useLeadName(): { name: string; title: string } {
  const name = useProfileStore((state) => state.displayName);
  const you = translate("agents.team.you");
  return name ? { name, title: translate("agents.newTeam.leadTitle", { name }) } : { name: you, title: you };
}
