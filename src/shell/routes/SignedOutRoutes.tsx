import { useEffect } from "react";
import {
  Navigate,
  NavigationType,
  Outlet,
  Route,
  Routes,
  useLocation,
  useNavigationType,
  useParams,
} from "react-router";
import { APP_URL_SCHEME } from "../../app/links/links.ts";
import { markPendingDeleteAccount } from "../../app/session/signIn/accountMemory.ts";
import { rememberPendingChat } from "../../app/session/signIn/pendingLinks.ts";
import { AddByLinkSignedOutPage } from "../../people/contacts/addByLink/AddByLinkSignedOutPage.tsx";
import { ForgotPasswordPage } from "../../signin/ForgotPasswordPage.tsx";
import { LoginPage } from "../../signin/LoginPage.tsx";
import { PhoneSigninPage } from "../../signin/PhoneSigninPage.tsx";
import { RegisterPage } from "../../signin/RegisterPage.tsx";
import { SsoCallbackPage } from "../../signin/SsoCallbackPage.tsx";
import { fetchSessionParts } from "../boot/sessionParts.ts";

interface SignedOutRoutesProps {
  /** The page was opened signed out, not left over from a session that has just ended. */
  visitor: boolean;
}

export function SignedOutRoutes({ visitor }: SignedOutRoutesProps) {
  const byLink = useOpenedByLink() && visitor;
  return (
    <Routes>
      <Route element={<PageToSignInOn />}>
        <Route path="/login" element={<LoginPage />} />
        <Route path="/login/email" element={<LoginPage emailMode />} />
        <Route path="/login/forgot" element={<ForgotPasswordPage />} />
        <Route path="/login/phone" element={<PhoneSigninPage />} />
        <Route path="/register" element={<RegisterPage />} />
        <Route path="/sso-callback" element={<SsoCallbackPage />} />
      </Route>
      <Route path="/signin/claim" element={<SigninClaimRedirect />} />
      <Route path="/add/:localpart" element={byLink ? <AddByLinkSignedOutPage /> : <Navigate to="/login" replace />} />
      <Route path="/chats/:roomId" element={byLink ? <ChatLinkSignedOutRoute /> : <Navigate to="/login" replace />} />
      <Route path="/delete-account" element={<DeleteAccountSignedOutRoute />} />
      <Route path="*" element={<Navigate to="/login" replace />} />
    </Routes>
  );
}

/** Back and Forward lead to what the last user had on the screen: the next one must not end there. */
function useOpenedByLink(): boolean {
  const isStep = useNavigationType() === NavigationType.Pop;
  const isFirstPage = useLocation().key === "default";
  const [opening] = performance.getEntriesByType("navigation");
  const wentBack = opening && "type" in opening && opening.type === "back_forward";
  return !isStep || (isFirstPage && !wentBack);
}

/** Gets ready for the session once it stands. A redirect to it comes too early: what is fetched then would hold it up. */
function PageToSignInOn() {
  useEffect(fetchSessionParts, []);
  return <Outlet />;
}

/** A link that lets this device sign in: the page for signing in with another device takes it from here. */
function SigninClaimRedirect() {
  const { search } = useLocation();
  return <Navigate to="/login/phone" replace state={{ claim: `${APP_URL_SCHEME}://signin/claim${search}` }} />;
}

/** Whoever wants their account deleted signs in first. */
function DeleteAccountSignedOutRoute() {
  useEffect(() => markPendingDeleteAccount(), []);
  return <Navigate to="/login" replace />;
}

/** Remembers the chat that a visitor wanted to see, until they have signed in. */
function ChatLinkSignedOutRoute() {
  const { roomId } = useParams();
  useEffect(() => {
    if (roomId) rememberPendingChat(roomId);
  }, [roomId]);
  return <Navigate to="/login" replace />;
}
