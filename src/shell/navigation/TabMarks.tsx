/*
 * Draws the marks on the tab icons, the same for the bottom bar and the rail. Each one reads its
 * own state and renders nothing when there is nothing to tell, so callers can place it without a
 * condition.
 */
import { useInvitesStore } from "../../model/rooms/invitesStore.ts";
import { translate } from "../../text/translate.ts";
import { badgeText, useBackupAttention, useUnreadTotal } from "./badges.ts";

export function UnreadBadge() {
  const count = useUnreadTotal();
  return <TabCount count={count} label={translate("app.nav.unreadMessages", { count })} testId="badge-chats-unread" />;
}

export function InvitesBadge({ testId = "badge-contacts-invites" }: { testId?: string }) {
  // Selects the number and not the array of keys, since a new array at each read would count as a
  // change.
  const count = useInvitesStore((state) => Object.keys(state.incomingInvites).length);
  return <TabCount count={count} label={translate("app.nav.pendingInvitations", { count })} testId={testId} />;
}

/**
 * The label is made from the full count while the visible text is capped: 120 shows as "99+".
 */
function TabCount({ count, label, testId }: { count: number; label: string; testId: string }) {
  if (count === 0) return null;
  return (
    <span className="count" role="img" aria-label={label} data-testid={testId}>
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
