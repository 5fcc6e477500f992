import { useEffect, useLayoutEffect, useState } from "react";
import { BrowserRouter } from "react-router";
import { importLegacyCredentials, useSessionHydrated, useSessionStore } from "../app/session/sessionStore.ts";
import { laterView } from "../app/ui/laterView.tsx";
import { useIsMobileLayout } from "../app/ui/useIsMobileLayout.ts";
import { startLater } from "../app/waiting/startLater.ts";
import { ErrorBoundary } from "./ErrorBoundary.tsx";
import { DeepLinkListener } from "./links/DeepLinkListener.tsx";
import { OpeningScreen } from "./OpeningScreen.tsx";
import { SignedOutRoutes } from "./routes/SignedOutRoutes.tsx";
import { ThemeSync } from "./ThemeSync.tsx";

const HYDRATION_TIMEOUT_MS = 5000;

/** Most of the app. Nobody needs it to sign in. */
const SignedInRoutes = laterView(
  async () => (await import("./routes/SignedInRoutes.tsx")).SignedInRoutes,
  <OpeningScreen />,
);

export function App() {
  const hydrated = useSessionHydrated();
  useHydrationTimeout(hydrated);
  useRestoredClient(hydrated);
  usePhoneLook();
  if (!hydrated) return <OpeningScreen />;
  return (
    <ErrorBoundary>
      {/* In a transition, the chat before would stay a moment longer and take the keys that are meant for the next. */}
      <BrowserRouter useTransitions={false}>
        <ThemeSync />
        <DeepLinkListener />
        <PageRoutes />
      </BrowserRouter>
    </ErrorBoundary>
  );
}

function PageRoutes() {
  const isLoggedIn = useSessionStore((state) => state.isLoggedIn);
  const [openedSignedOut] = useState(!isLoggedIn);
  return isLoggedIn ? <SignedInRoutes /> : <SignedOutRoutes visitor={openedSignedOut} />;
}

/** Overlays stand outside the app's own frame, so the page as a whole says which layout it has. */
function usePhoneLook(): void {
  const phone = useIsMobileLayout();
  useLayoutEffect(() => {
    document.documentElement.classList.toggle("phone", phone);
  }, [phone]);
}

/** A store of the phone that never answers doesn't keep the app closed: the credentials kept beside it do as well. */
function useHydrationTimeout(hydrated: boolean): void {
  useEffect(() => {
    if (hydrated) return;
    const timer = setTimeout(() => {
      console.warn("[App] Hydration timed out after 5s — continuing from saved credentials");
      const session = useSessionStore.getState();
      importLegacyCredentials(session);
      session.setHasHydrated(true);
    }, HYDRATION_TIMEOUT_MS);
    return () => clearTimeout(timer);
  }, [hydrated]);
}

function useRestoredClient(hydrated: boolean): void {
  const isLoggedIn = useSessionStore((state) => state.isLoggedIn);
  const userId = useSessionStore((state) => state.userId);
  const accessToken = useSessionStore((state) => state.accessToken);
  const deviceId = useSessionStore((state) => state.deviceId);
  const homeserver = useSessionStore((state) => state.homeserver);
  useEffect(() => {
    if (!hydrated || !isLoggedIn || !userId || !accessToken || !deviceId) return;
    return startLater(async () => {
      const { restoreSession } = await import("./restoreSession.ts");
      return () => restoreSession({ homeserver, userId, accessToken, deviceId });
    });
  }, [hydrated, isLoggedIn, userId, accessToken, deviceId, homeserver]);
}
