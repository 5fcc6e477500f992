import { Globe, History, SunMoon } from "lucide-react";
import { useNavigate } from "react-router";
import { APP_VERSION } from "../../app/version.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { useProfileStore } from "../profile/profileStore.ts";
import { useSettingsDialogStore } from "./settingsDialogStore.ts";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { CardGroup, SectionCaption, SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import { StatusPill } from "../../app/ui/settings/StatusPill.tsx";
import { stripServerName } from "../../app/ui/stripServerName.ts";
import { getLanguageChoice, LANGUAGE_NAMES, resolveAppLanguage } from "../../text/language.ts";
import { translate } from "../../text/translate.ts";
import type { SettingsPageId } from "./settingsPages.ts";
import { ThemeChoice } from "./ThemeChoice.tsx";

interface SettingsHomeProps {
  /** A page of its own on the phone, the side list of the dialog on a wide window. */
  variant: "page" | "dialog";
  activePage?: SettingsPageId;
  onOpen: (page: SettingsPageId) => void;
  onSignOut: () => void;
}

export function SettingsHome({ variant, activePage, onOpen, onSignOut }: SettingsHomeProps) {
  const onPage = variant === "page";
  const language =
    getLanguageChoice() === "auto" ? translate("settings.language.auto") : LANGUAGE_NAMES[resolveAppLanguage()];
  return (
    <>
      <ProfileCard size={onPage ? 52 : 44} />
      <ChatHistoryCard captioned={onPage} />
      {onPage && <SectionCaption>{translate("settings.home.preferences")}</SectionCaption>}
      <CardGroup>
        <SettingsRow
          icon={Globe}
          label={translate("settings.home.language")}
          value={language}
          selected={activePage === "language"}
          onClick={() => onOpen("language")}
          testId="settings-row-language"
        />
        <SettingsRow
          icon={SunMoon}
          label={translate("settings.theme.label")}
          trailing={<ThemeChoice compact={!onPage} />}
        />
      </CardGroup>
      {onPage && <SectionCaption>{translate("settings.home.about")}</SectionCaption>}
      {onPage && (
        <CardGroup>
          <SettingsRow label={`Wyndlark ${APP_VERSION}`} />
        </CardGroup>
      )}
      <div className={onPage ? "settings-foot" : "push"}>
        <CardGroup>
          <SettingsRow
            label={translate("settings.home.signOut")}
            tone="danger"
            chevron={false}
            onClick={onSignOut}
            testId="settings-row-sign-out"
          />
        </CardGroup>
      </div>
    </>
  );
}

/** Whether this device reads the whole history; where it doesn't, the way to load it. */
function ChatHistoryCard({ captioned }: { captioned: boolean }) {
  const { checked, hasBackup, isTrusted } = useSessionStore((state) => state.backupStatus);
  const closeDialog = useSettingsDialogStore((state) => state.close);
  const navigate = useNavigate();
  if (!checked) return null;
  const state = hasBackup ? (isTrusted ? "backedUp" : "notLoaded") : "setUp";
  const openSetup = () => {
    closeDialog();
    void navigate("/login/setup");
  };
  return (
    <>
      {captioned && <SectionCaption>{translate("settings.home.account")}</SectionCaption>}
      <CardGroup>
        <SettingsRow
          icon={History}
          label={translate("settings.home.chatHistory")}
          trailing={
            <StatusPill tone={isTrusted ? "ok" : "warn"}>{translate(`settings.home.status.${state}`)}</StatusPill>
          }
          onClick={isTrusted ? undefined : openSetup}
          testId="settings-row-chat-history"
        />
      </CardGroup>
    </>
  );
}

function ProfileCard({ size }: { size: number }) {
  const userId = useSessionStore((state) => state.userId) ?? "";
  const displayName = useProfileStore((state) => state.displayName);
  const avatarUrl = useProfileStore((state) => state.avatarUrl);
  const shortId = stripServerName(userId);
  return (
    <CardGroup>
      <div className="settings-row profile">
        <Avatar
          size={size}
          src={avatarUrl}
          alt={displayName || userId || translate("settings.home.you")}
          fallbackText={displayName || userId || "?"}
          colorSeed={userId}
        />
        <span className="words">
          <b className="cut">{displayName || shortId.replace(/^@/, "")}</b>
          <small className="cut">{shortId}</small>
        </span>
      </div>
    </CardGroup>
  );
}
