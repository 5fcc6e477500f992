/*
 * Maps the addresses a signed-in user can open to their pages. The set-up screen is a route of its
 * own, while the pages from chats to settings sit under a pathless layout route, so moving between
 * them keeps the same `SignedInShell` mounted. Addresses that belong to signing in, old or short
 * addresses and unknown ones are answered with redirects that replace the history entry, so Back
 * doesn't land on an address that would redirect again.
 */
import { Navigate, Route, Routes, useLocation } from "react-router";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { ChatsPage } from "../../chat/page/ChatsPage.tsx";
import { AddByLinkPage } from "../../people/contacts/addByLink/AddByLinkPage.tsx";
import { ContactsPage } from "../../people/contacts/ContactsPage.tsx";
import { ContactDetailRoute } from "../../people/contacts/detail/ContactDetailRoute.tsx";
import { SettingsRoutePage } from "../../people/settings/SettingsRoutePage.tsx";
import { InvitationsPage } from "../../rooms/invitations/InvitationsPage.tsx";
import { SecretStorageKeyPrompt } from "../../security/SecretStorageKeyPrompt.tsx";
import { PasswordCheckDialog } from "../../signin/passwordCheck/PasswordCheckDialog.tsx";
import { SignedInShell } from "../SignedInShell.tsx";
import {
  AgentPage,
  AgentsPage,
  ConnectAgentPage,
  EditTeamPage,
  NewTeamPage,
  SetupScreen,
  TeamPage,
} from "./laterPages.tsx";

export function SignedInRoutes() {
  // Read through a selector, so a change elsewhere in the session store doesn't draw the routes
  // again. It decides where an unknown address leads: "/" goes to "/login/setup" while the flag is
  // set and to "/chats" otherwise.
  const loginSetupActive = useSessionStore((state) => state.loginSetupActive);
  const home = <Navigate to={loginSetupActive ? "/login/setup" : "/chats"} replace />;
  // Unlike `home`, this doesn't look at the flag.
  const setup = <Navigate to="/login/setup" replace />;
  return (
    <>
      <Routes>
        <Route path="/login" element={setup} />
        <Route path="/sso-callback" element={setup} />
        <Route path="/register" element={setup} />
        <Route path="/login/setup" element={<SetupScreen />} />
        <Route element={<SignedInShell />}>
          <Route path="/chats/*" element={<ChatsPage />} />
          <Route path="/contacts/invitations" element={<InvitationsPage />} />
          <Route path="/contacts" element={<ContactsPage />} />
          <Route path="/contacts/:userId" element={<ContactDetailRoute />} />
          <Route path="/agents" element={<AgentsPage />} />
          <Route path="/agents/new" element={<ConnectAgentPage />} />
          <Route path="/agents/:userId" element={<AgentPage />} />
          <Route path="/agents/teams/new" element={<NewTeamPage />} />
          <Route path="/agents/teams/:roomId" element={<TeamPage />} />
          <Route path="/agents/teams/:roomId/edit" element={<EditTeamPage />} />
          <Route path="/add/:localpart" element={<AddByLinkPage />} />
          <Route path="/invitations" element={<Navigate to="/contacts/invitations" replace />} />
          <Route path="/signin/scan" element={<SigninScanRedirect />} />
          <Route path="/settings/:page?" element={<SettingsRoutePage />} />
          <Route path="/delete-account" element={<Navigate to="/settings/delete-account" replace />} />
          <Route path="*" element={home} />
        </Route>
      </Routes>
      {/* Here, not in the shell: the set-up screen stands outside it and may need both answers. */}
      <PasswordCheckDialog />
      <SecretStorageKeyPrompt />
    </>
  );
}

/** A scanned sign-in code opens over the chats, where it's approved. */
function SigninScanRedirect() {
  // Keeps whatever the scanned link carried and adds the flag, replacing one that is already
  // there: "/signin/scan?a=1" becomes "/chats?a=1&signin-scan=1".
  const query = new URLSearchParams(useLocation().search);
  query.set("signin-scan", "1");
  return <Navigate to={`/chats?${query}`} replace />;
}
