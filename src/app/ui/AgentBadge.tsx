/*
 * Draws a small marker with an icon and, unless compact, its label; the label is also set for
 * screen readers, so the icon alone still has a name.
 */
import { Bot } from "lucide-react";
import { translate } from "../../text/translate.ts";
import { classNames } from "./classNames.ts";

interface AgentBadgeProps {
  /** Only the icon. */
  compact?: boolean;
  /**
   * Left out, it counts as false and nothing is drawn, so callers can render the badge for any
   * account.
   */
  agent?: boolean;
}

/** Marks an account that is an agent or a bot. */
export function AgentBadge({ compact = false, agent = false }: AgentBadgeProps) {
  if (!agent) return null;
  const label = translate("contacts.badges.agent");
  return (
    <span
      className={classNames("badge", compact && "only-icon")}
      role="img"
      aria-label={label}
      title={translate("contacts.badges.agentDescription")}
      data-testid="badge-contact-identity-agent"
    >
      <Bot className="icon s12" aria-hidden />
      {!compact && label}
    </span>
  );
}
