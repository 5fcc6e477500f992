import { translate } from "../../text/translate.ts";
import { badgeText, useBackupAttention, useUnreadTotal } from "./badges.ts";

export function UnreadBadge() {
  const count = useUnreadTotal();
  if (count === 0) return null;
  return (
    <span
      className="count"
      role="img"
      aria-label={translate("app.nav.unreadMessages", { count })}
      data-testid="badge-chats-unread"
    >
      {badgeText(count)}
    </span>
  );
}

/** The small dot that asks for a look at the backup. */
export function AttentionDot() {
  if (!useBackupAttention()) return null;
  return (
    <i
      className="attention"
      role="img"
      aria-label={translate("app.nav.settingsAttention")}
      data-testid="dot-settings-attention"
    />
  );
}
