import type { ComponentType } from "react";
import type { SettingsPageId, SettingsPageProps } from "../../app/links/settingsPages.ts";
import { PageFailure } from "../../app/ui/settings/PageFailure.tsx";
import { PageSpinner } from "../../app/ui/settings/PageSpinner.tsx";
import { PanelHeader } from "../../app/ui/settings/PanelHeader.tsx";
import { lazyModule } from "../../app/waiting/lazyModule.ts";
import type { TextKey } from "../../text/catalogue.ts";
import { translate } from "../../text/translate.ts";

type Page = ComponentType<SettingsPageProps>;

/**
 * Record makes an id without an entry a type error, so a new page id can't be forgotten here. The
 * components are made once, at module level: made during a render, they would be new types each
 * time, and React would discard the state of the open page. The titles repeat the page's own
 * heading where the head shouldn't change on arrival, as with "input" and "language".
 */
const PAGES: Record<SettingsPageId, Page> = {
  profile: lazyPage("settings.profile.title", async () => (await import("../profile/ProfilePage.tsx")).ProfilePage),
  notifications: lazyPage(
    "settings.notifications.title",
    async () => (await import("../../notifications/settings/NotificationSettingsPage.tsx")).NotificationSettingsPage,
  ),
  "chat-history": lazyPage(
    "settings.chatHistory.titles.status",
    async () => (await import("../../security/historyPage/ChatHistoryPage.tsx")).ChatHistoryPage,
  ),
  devices: lazyPage("settings.devices.title", async () => (await import("../devices/DevicesPage.tsx")).DevicesPage),
  input: lazyPage("settings.input.title", async () => (await import("./InputSettingsPage.tsx")).InputSettingsPage),
  language: lazyPage("settings.language.title", async () => (await import("./LanguagePage.tsx")).LanguagePage),
  developer: lazyPage(
    "settings.home.developerTools",
    async () => (await import("../developer/DeveloperSettings.tsx")).DeveloperSettings,
  ),
  blocked: lazyPage(
    "settings.blocked.title",
    async () => (await import("../blocked/BlockedPeoplePage.tsx")).BlockedPeoplePage,
  ),
  "delete-account": lazyPage(
    "settings.deleteAccount.title",
    async () => (await import("../account/DeleteAccountPage.tsx")).DeleteAccountPage,
  ),
};

/**
 * Each page is a component type of its own, so a change of page unmounts the old one together with
 * its state.
 */
export function SettingsPageSwitch({ page, ...props }: SettingsPageProps & { page: SettingsPageId }) {
  const Shown = PAGES[page];
  return <Shown {...props} />;
}

/** A page that loads on first use. Its head stands at once, so that there is always a way out. */
function lazyPage(title: TextKey, load: () => Promise<Page>): Page {
  // Called once per page, outside the component, so that each mount of the page uses the same
  // hook.
  const usePage = lazyModule(load);
  return function LazyPage(props) {
    const { loaded: Loaded, failed, retry } = usePage();
    if (Loaded) return <Loaded {...props} />;
    return (
      <>
        <PanelHeader title={translate(title)} onBack={props.onBack} onClose={props.onClose} />
        {failed ? <PageFailure text={translate("chats.notLoaded")} onRetry={retry} /> : <PageSpinner />}
      </>
    );
  };
}
