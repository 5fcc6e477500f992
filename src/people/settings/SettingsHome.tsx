/*
 * Lists the entries of the settings, for the phone as a page and for the wide window as the side
 * list of the dialog. Rows only report which page is wanted through onOpen; the caller decides
 * whether that means a new route or a new page in the dialog. Short states such as the alerts, the
 * chat history and the devices come from one status hook. Some rows appear only under a condition,
 * such as a query parameter or the kind of pointer.
 */
import { Bell, FileText, Globe, History, Info, Keyboard, MonitorSmartphone, Shield, Wrench } from "lucide-react";
import { useLocation } from "react-router";
import { PRIVACY_POLICY_URL, TERMS_OF_USE_URL } from "../../app/links/legalPages.ts";
import { PROFILE_SUBPAGES, type SettingsPageId } from "../../app/links/settingsPages.ts";
import { CardGroup, SectionCaption, SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import { StatusPill } from "../../app/ui/settings/StatusPill.tsx";
import { APP_VERSION } from "../../app/version.ts";
import { IS_COARSE_POINTER } from "../../media/composer/enterKey.ts";
import { getLanguageChoice, LANGUAGE_NAMES, resolveAppLanguage } from "../../text/language.ts";
import { translate } from "../../text/translate.ts";
import { ProfileCard } from "../profile/ProfileCard.tsx";
import { ThemeRow } from "./ThemeRow.tsx";
import { TourRestartRow } from "./TourRestartRow.tsx";
import { useSettingsStatus } from "./useSettingsStatus.ts";

interface SettingsHomeProps {
  /** A page of its own on the phone, the side list of the dialog on a wide window. */
  variant: "page" | "dialog";
  /**
   * Left out on the phone, where the list and a page are never seen together, so no row is marked
   * there.
   */
  activePage?: SettingsPageId;
  onOpen: (page: SettingsPageId) => void;
  /**
   * Only asks for the sign-out; the caller shows the dialog that carries it out.
   */
  onSignOut: () => void;
}

/**
 * The variant changes the form and not the choice of rows: the page has captions and full labels,
 * while the side list is compact and pushes the sign-out to its foot with mt-auto.
 */
export function SettingsHome({ variant, activePage, onOpen, onSignOut }: SettingsHomeProps) {
  const onPage = variant === "page";
  // Only the presence of the parameter counts: "?devtools" and "?devtools=0" both show the row.
  const showDeveloper = new URLSearchParams(useLocation().search).has("devtools");
  // An alert that warns moves its label from the plain value into a pill. Without a history state
  // there is no pill at all, and the narrow side list shows deviceCount in place of the longer
  // devicesLabel.
  const { alerts, history, devicesLabel, deviceCount } = useSettingsStatus();
  // Under the automatic choice the row says so and doesn't name the language that results from it.
  const language =
    getLanguageChoice() === "auto" ? translate("settings.language.auto") : LANGUAGE_NAMES[resolveAppLanguage()];
  // The subpages of the profile have no row of their own here, so the profile card stays marked
  // while one of them is open.
  const onProfile = activePage && (activePage === "profile" || PROFILE_SUBPAGES.includes(activePage));
  // Gives a row all that ties it to its page. Spread into the row, it keeps the mark, the click
  // and the test id on the same page id: "devices" gives "settings-row-devices".
  const opens = (page: SettingsPageId) => ({
    selected: activePage === page,
    onClick: () => onOpen(page),
    testId: `settings-row-${page}`,
  });
  // Gives false in the side list, which React renders as nothing.
  const caption = (group: "account" | "preferences" | "about") =>
    onPage && <SectionCaption>{translate(`settings.home.${group}`)}</SectionCaption>;

  return (
    <>
      <ProfileCard compact={!onPage} selected={onProfile} onOpen={() => onOpen("profile")} />
      {caption("account")}
      <CardGroup>
        <SettingsRow
          icon={Bell}
          label={translate("settings.home.notifications")}
          value={alerts.warn ? undefined : alerts.label}
          trailing={alerts.warn && <StatusPill tone="warn">{alerts.label}</StatusPill>}
          {...opens("notifications")}
        />
        <SettingsRow
          icon={History}
          label={translate("settings.home.chatHistory")}
          trailing={history && <StatusPill tone={history.warn ? "warn" : "ok"}>{history.label}</StatusPill>}
          {...opens("chat-history")}
        />
        <SettingsRow
          icon={MonitorSmartphone}
          label={translate("settings.home.devices")}
          value={onPage ? devicesLabel : deviceCount}
          {...opens("devices")}
        />
        {showDeveloper && (
          <SettingsRow icon={Wrench} label={translate("settings.home.developerTools")} {...opens("developer")} />
        )}
      </CardGroup>
      {caption("preferences")}
      <CardGroup>
        <SettingsRow icon={Globe} label={translate("settings.home.language")} value={language} {...opens("language")} />
        {!IS_COARSE_POINTER && (
          <SettingsRow icon={Keyboard} label={translate("settings.home.input")} {...opens("input")} />
        )}
        <ThemeRow compact={!onPage} />
      </CardGroup>
      {caption("about")}
      <CardGroup>
        <TourRestartRow />
        <SettingsRow icon={Info} label={`Wyndlark ${APP_VERSION}`} />
        <SettingsRow icon={Shield} label={translate("settings.about.privacyPolicy")} href={PRIVACY_POLICY_URL} />
        <SettingsRow icon={FileText} label={translate("settings.about.termsOfUse")} href={TERMS_OF_USE_URL} />
      </CardGroup>
      <CardGroup className={onPage ? "mt-5.5" : "mt-auto"}>
        <SettingsRow
          label={translate("settings.home.signOut")}
          tone="danger"
          chevron={false}
          onClick={onSignOut}
          testId="settings-row-sign-out"
        />
      </CardGroup>
    </>
  );
}
