/*
 * Draws the bottom tab bar of a phone from one table of tabs. The current path decides which
 * button is marked as the current page, and a tap goes through useGoToTab, which picks the tab's
 * root, the location remembered for it, or no move at all.
 */
import { Bot, type LucideIcon, MessageCircle, Settings, UsersRound } from "lucide-react";
import type { ComponentType } from "react";
import { useLocation } from "react-router";
import type { TextKey } from "../../text/catalogue.ts";
import { translate } from "../../text/translate.ts";
import { AttentionDot, InvitesBadge, UnreadBadge } from "./TabMarks.tsx";
import { type Tab, tabForPath } from "./tabs.ts";
import { useGoToTab } from "./useGoToTab.ts";

/**
 * The order here is the order on screen. Mark is a component and not a count, so each mark reads
 * its own state and can render nothing by itself.
 */
const TABS: { tab: Tab; Icon: LucideIcon; label: TextKey; Mark?: ComponentType }[] = [
  { tab: "chats", Icon: MessageCircle, label: "app.nav.chats", Mark: UnreadBadge },
  { tab: "contacts", Icon: UsersRound, label: "app.nav.contacts", Mark: InvitesBadge },
  { tab: "agents", Icon: Bot, label: "app.nav.agents" },
  { tab: "settings", Icon: Settings, label: "app.nav.settings", Mark: AttentionDot },
];

/** The tabs along the bottom of a phone. */
export function BottomTabBar() {
  const { pathname } = useLocation();
  const goToTab = useGoToTab();
  // Undefined outside the four areas, and then no button is marked. Paths under /add/ count as
  // contacts.
  const current = tabForPath(pathname);
  return (
    <nav className="tab-bar" data-testid="bottom-nav">
      {TABS.map(({ tab, Icon, label, Mark }) => (
        <button
          key={tab}
          type="button"
          aria-current={tab === current ? "page" : undefined}
          onClick={() => goToTab(tab)}
          data-testid={`bottom-nav-${tab}`}
        >
          <span className="tab-icon">
            <Icon className="icon s24" aria-hidden />
            {Mark && <Mark />}
          </span>
          <span className="cut">{translate(label)}</span>
        </button>
      ))}
    </nav>
  );
}
