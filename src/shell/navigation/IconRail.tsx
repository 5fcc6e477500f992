/*
 * Draws the icon rail of a wide window, with the profile at the top, then the tabs and the
 * settings. Chats, contacts and agents go through useGoToTab and are marked by the current path.
 * Profile and settings call openDialog of the settings dialog store instead.
 */
import { Bot, MessageCircle, Settings, UsersRound } from "lucide-react";
import { useLocation } from "react-router";
import { useSettingsDialogStore } from "../../app/links/settingsDialogStore.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { Tooltip } from "../../app/ui/Tooltip.tsx";
import { useProfileStore } from "../../model/people/profileStore.ts";
import { translate } from "../../text/translate.ts";
import { AttentionDot, InvitesBadge, UnreadBadge } from "./TabMarks.tsx";
import { tabForPath } from "./tabs.ts";
import { useGoToTab } from "./useGoToTab.ts";

/** The narrow column at the left edge of a wide window. */
export function IconRail() {
  const { pathname } = useLocation();
  // On /chats/!a a click on chats leads to /chats, on /chats it does nothing, and from another tab
  // it leads back to the remembered chat location.
  const goToTab = useGoToTab();
  // Settings counts as current while its dialog is open or the path lies under /settings. The
  // dialog doesn't change the tab worked out from the path, so chats and settings can both be
  // marked.
  const settingsOpen = useSettingsDialogStore((state) => state.open);
  // Called with "profile" by the profile button and without an argument by the settings icon. The
  // arrow functions around both calls matter: passed directly as onClick, it would get the click
  // event as its argument.
  const openSettings = useSettingsDialogStore((state) => state.openDialog);
  const tab = tabForPath(pathname);
  return (
    <nav className="rail">
      <ProfileButton onClick={() => openSettings("profile")} />
      <Tooltip text={translate("app.nav.chats")} side="right">
        <IconButton
          icon={MessageCircle}
          label={translate("app.nav.chats")}
          aria-current={tab === "chats" ? "page" : undefined}
          onClick={() => goToTab("chats")}
          data-testid="icon-nav-chats"
        >
          <UnreadBadge />
        </IconButton>
      </Tooltip>
      <Tooltip text={translate("app.nav.contacts")} side="right">
        <IconButton
          icon={UsersRound}
          label={translate("app.nav.contacts")}
          aria-current={tab === "contacts" ? "page" : undefined}
          onClick={() => goToTab("contacts")}
          data-testid="icon-nav-contacts"
        >
          <InvitesBadge testId="badge-incoming-invites" />
        </IconButton>
      </Tooltip>
      <Tooltip text={translate("app.nav.agents")} side="right">
        <IconButton
          icon={Bot}
          label={translate("app.nav.agents")}
          aria-current={tab === "agents" ? "page" : undefined}
          onClick={() => goToTab("agents")}
          data-testid="icon-nav-agents"
        />
      </Tooltip>
      <Tooltip text={translate("app.nav.settings")} side="right">
        <IconButton
          icon={Settings}
          label={translate("app.nav.settings")}
          className="push"
          aria-current={settingsOpen || tab === "settings" ? "page" : undefined}
          onClick={() => openSettings()}
          data-testid="icon-nav-settings"
        >
          <AttentionDot />
        </IconButton>
      </Tooltip>
    </nav>
  );
}

/**
 * The button is named by its hidden text alone: the avatar is aria-hidden, so that a screen reader
 * doesn't read out the user's name as well.
 */
function ProfileButton({ onClick }: { onClick: () => void }) {
  const userId = useSessionStore((state) => state.userId);
  // An empty display name falls through to the user ID, as a missing one does, because the
  // fallbacks below use || and not ??.
  const displayName = useProfileStore((state) => state.displayName);
  const avatarUrl = useProfileStore((state) => state.avatarUrl);
  return (
    <Tooltip text={translate("app.nav.profile")} side="right">
      <button type="button" className="rail-profile" onClick={onClick} data-testid="icon-nav-user">
        <span className="sr-only">{translate("app.nav.profile")}</span>
        <span aria-hidden>
          <Avatar
            size={36}
            src={avatarUrl}
            alt={displayName || userId || translate("app.nav.user")}
            fallbackText={displayName || userId || "U"}
            colorSeed={userId ?? undefined}
          />
        </span>
      </button>
    </Tooltip>
  );
}
