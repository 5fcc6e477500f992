/*
 * Brings the settings route to the screen in the form that fits the window. On a phone the route
 * itself decides between the list and a page, and each step is a navigation. On a wide window the
 * route only serves to open the dialog and then gives way to the chats. Both ways keep the query
 * string, which SettingsHome reads for its developer row.
 */
import { useEffect, useState } from "react";
import { useLocation, useNavigate, useParams } from "react-router";
import { useSettingsDialogStore } from "../../app/links/settingsDialogStore.ts";
import { isSettingsPage, PROFILE_SUBPAGES, type SettingsPageId, settingsPath } from "../../app/links/settingsPages.ts";
import { useEdgeSwipeBack } from "../../app/native/useEdgeSwipeBack.ts";
import { useIsMobileLayout } from "../../app/ui/useIsMobileLayout.ts";
import { translate } from "../../text/translate.ts";
import { useLoadOwnProfile } from "../profile/useLoadOwnProfile.ts";
import { SettingsHome } from "./SettingsHome.tsx";
import { SettingsPageSwitch } from "./SettingsPageSwitch.tsx";
import { SignOutDialog } from "./signOut/SignOutDialog.tsx";

/** The settings as pages on a phone; a wide window shows them as a dialog over the chats instead. */
export function SettingsRoutePage() {
  const phone = useIsMobileLayout();
  // When the window grows wide on an open page, the switch mounts the other branch, which opens
  // the dialog on that same page.
  return phone ? <PhoneSettings /> : <OpenSettingsDialog />;
}

/**
 * Renders nothing; its work is the effect. For the page "language" and the query "?devtools", the
 * dialog opens on the language page and the address becomes "/chats?devtools".
 */
function OpenSettingsDialog() {
  const { page } = useParams();
  const { search } = useLocation();
  const navigate = useNavigate();
  useEffect(() => {
    // A missing or unknown page name becomes undefined, so the store never gets a name that isn't
    // a page.
    useSettingsDialogStore.getState().openDialog(isSettingsPage(page) ? page : undefined);
    // Replaces the history entry: otherwise the Back button would return to the settings route,
    // which would open the dialog again.
    void navigate(`/chats${search}`, { replace: true });
  }, [page, search, navigate]);
  return null;
}

function PhoneSettings() {
  const { page } = useParams();
  const { search } = useLocation();
  const navigate = useNavigate();
  const [signingOut, setSigningOut] = useState(false);
  // An unknown page name shows the list. Through this constant TypeScript also knows in the branch
  // below that page is a valid id.
  const onSubPage = isSettingsPage(page);
  // Only a page can be swiped away, since the list has nothing within the settings to go back to.
  const swipeArea = useEdgeSwipeBack({ backRoute: "/settings", enabled: onSubPage });
  // Each path is joined with the current query, so "?devtools" isn't lost on the way between
  // pages.
  const goTo = (path: string) => void navigate(path + search);
  const open = (next: SettingsPageId) => goTo(settingsPath(next));
  useLoadOwnProfile();
  return (
    <main className="settings-pages" ref={swipeArea}>
      {onSubPage ? (
        <SettingsPageSwitch
          page={page}
          onBack={() => (PROFILE_SUBPAGES.includes(page) ? open("profile") : goTo("/settings"))}
          onOpen={open}
        />
      ) : (
        <>
          <header className="panel-head">
            <h2>{translate("settings.title")}</h2>
          </header>
          <div className="page">
            <SettingsHome variant="page" onOpen={open} onSignOut={() => setSigningOut(true)} />
          </div>
        </>
      )}
      <SignOutDialog
        open={signingOut}
        onClose={() => setSigningOut(false)}
        onSetUpBackup={() => open("chat-history")}
      />
    </main>
  );
}
