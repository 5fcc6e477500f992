/*
 * Shows the settings for alerts on this device and lets the user switch them, see why they are
 * blocked, and send a test. The store holds the wishes and the last known permission; alertsStatus
 * turns both into the one status that decides which rows appear. useCurrentPermission refreshes
 * the permission while the page is open, which also completes a visit to the phone's settings.
 * Switching on may thus take a detour: through the question of the system, or through those
 * settings.
 */
import { useEffect, useRef, useState } from "react";
import { Push } from "../../app/native/plugins.ts";
import { hasNativeNotifications, IS_ANDROID, IS_NATIVE_APP } from "../../app/platform.ts";
import { PanelHeader } from "../../app/ui/settings/PanelHeader.tsx";
import { CardGroup, SettingsFootnote, SettingsRow } from "../../app/ui/settings/SettingsRow.tsx";
import { ToggleSwitch } from "../../app/ui/settings/ToggleSwitch.tsx";
import { translate } from "../../text/translate.ts";
import { showNotification } from "../local/showNotification.ts";
import { alertsStatus } from "./alertsStatus.ts";
import { useNotificationSettingsStore } from "./notificationSettingsStore.ts";
import { isNotificationSupported, requestNotificationPermission } from "./permission.ts";
import { useCurrentPermission } from "./useCurrentPermission.ts";

/**
 * How long the row says that the test was sent, in milliseconds.
 */
const TEST_SENT_MS = 3000;

/**
 * Taken once outside the component: the store's setters stay the same, so reading them needs no
 * subscription.
 */
const { setEnabled, setSoundEnabled, setShowMessagePreview } = useNotificationSettingsStore.getState();

interface NotificationSettingsPageProps {
  onBack?: () => void;
  onClose?: () => void;
}

export function NotificationSettingsPage({ onBack, onClose }: NotificationSettingsPageProps) {
  const { enabled, permission, soundEnabled, showMessagePreview } = useNotificationSettingsStore();
  useCurrentPermission();
  // Needs to know only whether the permission is there, to notice the moment it is granted.
  const openSystemSettings = useSystemSettings(permission === "granted");
  const [testSent, sendTest] = useTestAlert();
  // The switch shows this status and not enabled. With enabled true and a permission of "default"
  // it is "off", so the first tap leads to the question.
  const status = alertsStatus({ supported: isNotificationSupported(), permission, enabled });
  // On a phone the app can open the settings itself, so the switch stays usable and a row leads
  // there. In a browser only the user can lift the block; the switch is disabled and a footnote
  // explains it.
  const blockedOnPhone = status === "blocked" && IS_NATIVE_APP;
  const blockedInBrowser = status === "blocked" && !IS_NATIVE_APP;

  // With the permission, the wish is simply stored, on or off. A phone that has refused is sent to
  // its settings. In the remaining cases the system is asked, and enabled is set only when the
  // answer is "granted", so a refusal leaves the wish as it was.
  async function switchAlerts(on: boolean): Promise<void> {
    if (permission === "granted") setEnabled(on);
    else if (hasNativeNotifications && permission === "denied") openSystemSettings();
    else if ((await requestNotificationPermission()) === "granted") setEnabled(true);
  }

  // Sound, text and test are offered only while alerts are on, since they have no effect
  // otherwise.
  return (
    <>
      <PanelHeader title={translate("settings.notifications.title")} onBack={onBack} onClose={onClose} />
      <div className="page">
        <CardGroup>
          <SettingsRow
            label={translate("settings.notifications.newMessages")}
            sub={<span className={status === "blocked" ? "text-warning" : undefined}>{statusText(status)}</span>}
            trailing={
              <ToggleSwitch
                checked={status === "on"}
                disabled={status === "unsupported" || blockedInBrowser}
                label={translate("settings.notifications.newMessages")}
                onChange={(on) => {
                  // The phone couldn't ask. The switch stays off, and the user can try again.
                  switchAlerts(on).catch((error: unknown) =>
                    console.warn("[Settings] Couldn't ask for the permission:", error),
                  );
                }}
                testId="switch-notifications"
              />
            }
          />
          {blockedOnPhone && (
            <SettingsRow
              label={
                <span className="text-accent">
                  {translate(`settings.notifications.open${IS_ANDROID ? "Android" : "Ios"}Settings`)}
                </span>
              }
              sub={translate("settings.notifications.openAndroidSettingsHint")}
              onClick={openSystemSettings}
              testId={`button-open-${IS_ANDROID ? "android" : "ios"}-settings`}
            />
          )}
          {status === "on" && (
            <>
              <SettingsRow
                label={translate("settings.notifications.sound")}
                sub={translate("settings.notifications.soundHint")}
                trailing={
                  <ToggleSwitch
                    checked={soundEnabled}
                    label={translate("settings.notifications.sound")}
                    onChange={setSoundEnabled}
                    testId="switch-notification-sound"
                  />
                }
              />
              <SettingsRow
                label={translate("settings.notifications.showText")}
                sub={translate("settings.notifications.showTextHint")}
                trailing={
                  <ToggleSwitch
                    checked={showMessagePreview}
                    label={translate("settings.notifications.showText")}
                    onChange={setShowMessagePreview}
                    testId="switch-notification-text"
                  />
                }
              />
              <SettingsRow
                label={translate(testSent ? "settings.notifications.testSent" : "settings.notifications.sendTest")}
                tone="accent"
                chevron={false}
                onClick={sendTest}
                testId="button-test-alert"
              />
            </>
          )}
        </CardGroup>
        {blockedInBrowser && <SettingsFootnote>{translate("settings.notifications.siteBlockedHelp")}</SettingsFootnote>}
      </div>
    </>
  );
}

function statusText(status: ReturnType<typeof alertsStatus>): string {
  if (status === "blocked") {
    // Android is checked first, as it can be a native app too. What is left of the native apps
    // counts as iOS, and the rest as a site: a browser gets "siteBlocked".
    const where = IS_ANDROID ? "android" : IS_NATIVE_APP ? "ios" : "site";
    return translate(`settings.notifications.status.${where}Blocked`);
  }
  if (status === "unsupported") {
    return translate(`settings.notifications.status.${IS_NATIVE_APP ? "notInBuild" : "browserUnsupported"}`);
  }
  // Only "on" and "off" come this far, and their names are the ends of the text keys.
  return translate(`settings.notifications.status.${status}`);
}

/** Leads to the phone's settings. Alerts come on by themselves when the user returns from there with the permission. */
function useSystemSettings(granted: boolean): () => void {
  // A ref, because nothing on the page shows it and it must last across renders until the
  // permission arrives.
  const sentThere = useRef(false);
  useEffect(() => {
    // Without the second check, opening the page with the permission already granted would switch
    // alerts back on for a user who had turned them off.
    if (!granted || !sentThere.current) return;
    // One visit counts once; a later grant without a visit changes nothing.
    sentThere.current = false;
    setEnabled(true);
  }, [granted]);
  return () => {
    // Set before the app is left, so that the effect finds it when the permission turns to granted
    // on return.
    sentThere.current = true;
    Push.openSettings().catch((error: unknown) => console.warn("[Settings] Can't open settings:", error));
  };
}

/**
 * Sends a test alert and reports for a short time that it was sent.
 */
function useTestAlert(): [sent: boolean, send: () => void] {
  const [sent, setSent] = useState(false);
  useEffect(() => {
    // The last argument is handed to setSent when the time is up. A second tap while sent is true
    // doesn't start the time anew: after taps at 0 and 2 seconds the label still changes back at
    // 3.
    const timer = sent ? setTimeout(setSent, TEST_SENT_MS, false) : undefined;
    // Leaving the page stops the timer; clearing undefined does nothing.
    return () => clearTimeout(timer);
  }, [sent]);
  const send = () => {
    // Not awaited, so the label changes at once, whatever becomes of the alert.
    void showNotification({ title: "Wyndlark", body: translate("settings.notifications.testAlertBody") });
    setSent(true);
  };
  return [sent, send];
}
