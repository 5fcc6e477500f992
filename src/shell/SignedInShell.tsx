import { useEffect, useLayoutEffect } from "react";
import { Group, Panel, Separator } from "react-resizable-panels";
import { Outlet, useLocation } from "react-router";
import { useRequestCardsWatch } from "../agents/cards/watch/useRequestCardsWatch.ts";
import { AllowComputerSheet } from "../agents/computers/AllowComputerSheet.tsx";
import { AgentKeyHandBack } from "../agents/keyHandBack/AgentKeyHandBack.tsx";
import { OnboardingTour } from "../agents/onboarding/OnboardingTour.tsx";
import { useOnboardingSync } from "../agents/onboarding/useOnboardingSync.ts";
import { useAllTopicsWatch } from "../agents/topics/reading/useAllTopicsWatch.ts";
import { forcesEmptyChats } from "../app/isDevOrPreviewHost.ts";
import { useSettingsDialogStore } from "../app/links/settingsDialogStore.ts";
import { isNativeApp } from "../app/platform.ts";
import { useSessionStore } from "../app/session/sessionStore.ts";
import { useIsMobileLayout } from "../app/ui/useIsMobileLayout.ts";
import { startShareIntake } from "../chat/share/shareIntake.ts";
import { ShareSheet } from "../chat/share/ShareSheet.tsx";
import { FileTooLargeDialog } from "../media/attachments/FileTooLargeDialog.tsx";
import { useUnsentMessages } from "../media/sending/useUnsentMessages.ts";
import { useContactsSync } from "../model/people/contactsStore.ts";
import { isInCall, useCallStore } from "../notifications/calls/callStore.ts";
import { CallScreens } from "../notifications/calls/CallScreens.tsx";
import { NotificationPrompt } from "../notifications/prompt/NotificationPrompt.tsx";
import { useNotifications } from "../notifications/useNotifications.ts";
import { useDeletionWatch } from "../people/account/useDeletionWatch.ts";
import { AppSidebar } from "../people/contacts/AppSidebar.tsx";
import { useProfileRefresh } from "../people/profile/useProfileRefresh.ts";
import { SettingsDialog } from "../people/settings/SettingsDialog.tsx";
import { useFoldersSync } from "../rooms/folders/foldersSync.ts";
import { WaitingNote } from "../rooms/list/kept/keptWaiting.ts";
import { ChatListSidebar } from "../rooms/list/sidebar/ChatListSidebar.tsx";
import { useRooms } from "../rooms/list/useRooms.ts";
import { useStartMuted } from "../rooms/membership/startMuted.ts";
import { useMembershipAutomations } from "../rooms/membership/useMembershipAutomations.ts";
import { IncomingDeviceApprovalDialog } from "../security/IncomingDeviceApprovalDialog.tsx";
import { BackupCodeOfferSheet } from "../security/offer/BackupCodeOfferSheet.tsx";
import { PhoneSigninSheet } from "../signin/approve/PhoneSigninSheet.tsx";
import { ScanSigninSheet } from "../signin/approve/ScanSigninSheet.tsx";
import { ConnectionPill } from "./connection/ConnectionPill.tsx";
import { BottomTabBar } from "./navigation/BottomTabBar.tsx";
import { IconRail } from "./navigation/IconRail.tsx";
import { useRememberTabLocation } from "./navigation/tabMemoryStore.ts";
import { TAB_ROOTS, tabForPath } from "./navigation/tabs.ts";
import { usePendingTargets } from "./pendingTargets.ts";
import { AgentsSidebar, usePagePreloads } from "./routes/laterPages.tsx";
import { useDocumentTitle } from "./useDocumentTitle.ts";
import { useSystemRoomGuard } from "./useSystemRoomGuard.ts";

/** The frame around every page of a signed-in user, and home of everything that runs or may show at any time. */
export function SignedInShell() {
  const phone = useIsMobileLayout();
  const { pathname, search } = useLocation();
  const inSettings = useSettingsDialogStore((state) => state.open);
  // The set-up that an offer can lead to has no call screen.
  const inCall = useCallStore(isInCall);
  const onChats = phone ? pathname === "/chats" : pathname.startsWith("/chats") && !inSettings;
  // A scanned code opens the phone app. What leads here in a browser is somebody's trap.
  const approvesScan = isNativeApp() && pathname === "/chats" && new URLSearchParams(search).has("signin-scan");

  useRememberTabLocation();
  useRooms();
  useContactsSync();
  useFoldersSync();
  useStartMuted();
  useMembershipAutomations();
  useUnsentMessages();
  useRequestCardsWatch();
  useAllTopicsWatch();
  useEffect(startShareIntake, []);
  usePendingTargets();
  useDeletionWatch();
  useSystemRoomGuard();
  useProfileRefresh();
  useNotifications();
  useOnboardingSync();
  useDocumentTitle();
  useCryptoModalFlag();
  usePagePreloads();

  return (
    <>
      <PageFrame phone={phone} />
      <WaitingNote />
      {!phone && <SettingsDialog />}
      <IncomingDeviceApprovalDialog />
      <PhoneSigninSheet />
      <AllowComputerSheet />
      {approvesScan && <ScanSigninSheet key={search} />}
      <BackupCodeOfferSheet visible={onChats && !inCall} />
      <ShareSheet />
      <FileTooLargeDialog />
      <OnboardingTour />
      <AgentKeyHandBack />
      <NotificationPrompt />
      <ConnectionPill />
      <CallScreens />
    </>
  );
}

/** One frame for both layouts: whatever is open and written on a page outlives a window that is made narrow. */
function PageFrame({ phone }: { phone: boolean }) {
  const { pathname, search } = useLocation();
  const path = pathname.replace(/(?<=.)\/$/, "");
  const hasTabBar = phone && Object.values<string>(TAB_ROOTS).includes(path);
  const listOnly = hasTabBar && path !== TAB_ROOTS.settings && !forcesEmptyChats(search);
  // The agents have their whole area on one page. The column keeps its place, and with it the width that it was given.
  const noList = phone || tabForPath(pathname) === "agents";
  return (
    <div className={hasTabBar ? "shell has-tab-bar" : "shell"}>
      {!phone && <IconRail />}
      {listOnly ? (
        <main className="list">
          <SidebarList />
        </main>
      ) : (
        <Group orientation="horizontal" className="shell-panes">
          <Panel
            id="list"
            className="list"
            hidden={noList}
            defaultSize={280}
            // A phone's width would cut what the list has to be once the window is wide.
            minSize={noList ? undefined : "15"}
            maxSize={noList ? undefined : "40"}
            groupResizeBehavior="preserve-pixel-size"
          >
            {!noList && <SidebarList />}
          </Panel>
          <Separator className="shell-divider" hidden={noList} />
          <Panel id="page" className="shell-page">
            <Outlet />
          </Panel>
        </Group>
      )}
      {hasTabBar && <BottomTabBar />}
    </div>
  );
}

function SidebarList() {
  const tab = tabForPath(useLocation().pathname);
  if (tab === "agents") return <AgentsSidebar />;
  return tab === "contacts" ? <AppSidebar /> : <ChatListSidebar />;
}

/** While the encryption set-up is due, the prompt for the secret-storage key stays out of its way. */
function useCryptoModalFlag(): void {
  const due = useSessionStore((state) => state.showFirstTimeSetup && !state.loginSetupActive);
  useLayoutEffect(() => {
    // In a block: the store's setters give the promise of their saving, which is no clean-up function.
    useSessionStore.getState().setCryptoModalOpen(due);
  }, [due]);
}
