/*
 * The app's start, from top to bottom. Texts come first: other modules look theirs up while they load.
 */
import { APP_LANGUAGE, loadChinese } from "./text/setup.ts";
import "./shell/boot/olderEngines.ts";
import { createRoot } from "react-dom/client";
import { installBfcacheGuard } from "./shell/boot/bfcacheGuard.ts";
import { installDropGuard } from "./shell/boot/dropGuard.ts";
import { applyPlatformClasses } from "./shell/boot/platformClasses.ts";
import { startServiceWorker } from "./shell/boot/serviceWorker.ts";
import { SplashHider } from "./shell/boot/SplashHider.tsx";
import { installTranslationGuard } from "./shell/boot/translationGuard.ts";
import { UpdateWebKitPage } from "./shell/boot/UpdateWebKitPage.tsx";
import { detectOutdatedWebKit } from "./shell/boot/webkitGate.ts";
import { setRevokedSessionHandler } from "./app/client/clientState.ts";
import { followSessionOfOtherTabs } from "./app/client/otherTabs.ts";
import { installErrorHooks } from "./app/errors/errorHooks.ts";
import { closePanelsOnBrowserBack } from "./app/native/browserBack.ts";
import { initNativeShell } from "./app/native/initNativeShell.ts";
import { installServerEntry } from "./app/native/serverEntry.ts";
import { resumeDeviceCleanup } from "./app/session/ending/clearDevice.ts";
import { handleSessionRevoked } from "./app/session/ending/endSession.ts";
import { retryPendingLogouts } from "./app/session/ending/pendingLogouts.ts";
import { followUserChanges, setSessionSteps } from "./app/session/sessionSteps.ts";
import { App } from "./shell/App.tsx";
import { applyTheme } from "./app/ui/theme/applyTheme.ts";
import { useThemeStore } from "./app/ui/theme/themeStore.ts";
import { loadOptional } from "./app/waiting/loadOptional.ts";

// Without an `await` out here: next to one, Safari hands out the scripts that load later before they have run.
if (APP_LANGUAGE === "zh") void loadChinese().then(start, start);
else start();

function start(): void {
  // They bring most of the app along, which a page to sign in on does without.
  setSessionSteps(() => loadOptional(async () => (await import("./shell/sessionSteps.ts")).SESSION_STEPS));
  installBfcacheGuard();
  installServerEntry();
  installTranslationGuard();
  installDropGuard();
  void initNativeShell();
  closePanelsOnBrowserBack();
  installErrorHooks();

  // What earlier sign-outs left undone.
  retryPendingLogouts();
  resumeDeviceCleanup();
  followUserChanges();

  // What ends a session from outside: the server, and the other tabs.
  setRevokedSessionHandler(handleSessionRevoked);
  followSessionOfOtherTabs();

  applyPlatformClasses();
  // The phone's bridge may tell its platform a little late.
  setTimeout(applyPlatformClasses, 100);

  startServiceWorker();

  const tooOld = detectOutdatedWebKit(navigator.userAgent);
  // Inside the app the theme is kept in step by a view that the update page doesn't have.
  if (tooOld) applyTheme(useThemeStore.getState().mode);

  const root = document.getElementById("root");
  if (!root) throw new Error("The page has no element to draw into");
  createRoot(root).render(
    <>
      {tooOld ? <UpdateWebKitPage tooOld={tooOld} /> : <App />}
      <SplashHider />
    </>,
  );
}
