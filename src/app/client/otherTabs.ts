import { CREDENTIAL_KEYS } from "../session/credentials.ts";
import { noticeOfOtherTab, useSessionStore } from "../session/sessionStore.ts";
import { reloadBehindOtherTab } from "./clientTab.ts";

/** All tabs share one session: one that signs in or out takes the others along. Called when the page starts. */
export function followSessionOfOtherTabs(): void {
  window.addEventListener("storage", ({ key, newValue }) => {
    if (key !== null && key !== CREDENTIAL_KEYS.accessToken) return;
    if (newValue) {
      reloadBehindOtherTab();
      return;
    }
    const session = useSessionStore.getState();
    // Until it has loaded anew, the page stands at an address of the leaving user, which must not wait for the next one.
    session.setEndingSession();
    session.setSignedOutNotice(noticeOfOtherTab());
    // Any later change here would write the ended session back.
    session.clearSession();
    location.replace("/");
  });
}
