import { Network } from "lucide-react";
import { translate } from "../../text/translate.ts";

/** Marks the chat of a team of agents. */
export function TeamBadge() {
  const label = translate("contacts.badges.team");
  return (
    <span className="badge only-icon" role="img" aria-label={label} title={label} data-testid="badge-team">
      <Network className="icon s12" aria-hidden />
    </span>
  );
}
