import { useEffect, useState } from "react";
import { useLocation, useNavigate, useParams } from "react-router";
import { useEdgeSwipeBack } from "../../app/native/useEdgeSwipeBack.ts";
import { useSettingsDialogStore } from "./settingsDialogStore.ts";
import { useIsMobileLayout } from "../../app/ui/useIsMobileLayout.ts";
import { translate } from "../../text/translate.ts";
import { LanguagePage } from "./LanguagePage.tsx";
import { SettingsHome } from "./SettingsHome.tsx";
import { isSettingsPage } from "./settingsPages.ts";
import { SignOutDialog } from "./SignOutDialog.tsx";

/** The settings as pages on a phone; a wide window shows them as a dialog over the chats instead. */
export function SettingsRoutePage() {
  const phone = useIsMobileLayout();
  return phone ? <PhoneSettings /> : <OpenSettingsDialog />;
}

function OpenSettingsDialog() {
  const { page } = useParams();
  const { search } = useLocation();
  const navigate = useNavigate();
  useEffect(() => {
    useSettingsDialogStore.getState().openDialog(isSettingsPage(page) ? page : undefined);
    void navigate(`/chats${search}`, { replace: true });
  }, [page, search, navigate]);
  return null;
}

function PhoneSettings() {
  const { page } = useParams();
  const { search } = useLocation();
  const navigate = useNavigate();
  const [signingOut, setSigningOut] = useState(false);
  const onSubPage = isSettingsPage(page);
  const swipeArea = useEdgeSwipeBack({ backRoute: "/settings", enabled: onSubPage });
  const goTo = (path: string) => void navigate(path + search);
  return (
    <main className="settings-pages" ref={swipeArea}>
      {onSubPage ? (
        <LanguagePage onBack={() => goTo("/settings")} />
      ) : (
        <>
          <header className="panel-head">
            <h2>{translate("settings.title")}</h2>
          </header>
          <div className="page">
            <SettingsHome
              variant="page"
              onOpen={(next) => goTo(`/settings/${next}`)}
              onSignOut={() => setSigningOut(true)}
            />
          </div>
        </>
      )}
      <SignOutDialog open={signingOut} onClose={() => setSigningOut(false)} />
    </main>
  );
}
