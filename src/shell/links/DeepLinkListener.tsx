/*
 * Turns links that open the native app into navigation inside it, and renders nothing. The launch
 * link and later open events pass through one handler, which drops links without a path here and
 * those the link memory refuses.
 */
import { useEffect, useEffectEvent } from "react";
import { useNavigate } from "react-router";
import { deepLinkPath } from "../../app/links/links.ts";
import { AppPlugin } from "../../app/native/plugins.ts";
import { isNativeApp } from "../../app/platform.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { linkMemory } from "./appLinks.ts";

/** Follows links of the app's own scheme that open the phone app. */
export function DeepLinkListener() {
  const navigate = useNavigate();
  const follow = useEffectEvent((link: string | undefined, fromLaunch: boolean) => {
    const path = link && deepLinkPath(link);
    if (!path || !linkMemory.accept(link, path, fromLaunch)) return;
    // The link memory has recorded this link by now, so a sign-on return skipped here isn't
    // followed later either.
    if (path.startsWith("/sso-callback") && useSessionStore.getState().isLoggedIn) return;
    void navigate(path);
  });

  useEffect(() => {
    if (!isNativeApp()) return;
    AppPlugin.getLaunchUrl().then(
      (launch) => follow(launch?.url, true),
      () => undefined,
    );
    const listener = AppPlugin.addListener("appUrlOpen", ({ url }) => follow(url, false));
    // The handle comes through a promise, so removal works even if the unmount happens before it
    // arrives.
    return () => void listener.then((handle) => handle.remove()).catch(() => undefined);
  }, []);

  return null;
}
