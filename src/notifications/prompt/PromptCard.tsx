/*
 * Renders the question for notification permission, or, in a private browser window, a warning
 * with nothing but a button to close it. PromptCard first waits for useIsPrivateWindow, then picks
 * texts, icon and buttons, and hands them to Place, which decides between a sheet and a corner
 * card. The answer goes into the notification settings store through dismissPrompt and setEnabled.
 * Nothing here hides the card by itself: usePromptDue watches the same store and stops the
 * rendering once the prompt is dismissed.
 */
import { Bell, TriangleAlert } from "lucide-react";
import { type ReactNode, useEffect, useId, useState } from "react";
import { IS_NATIVE_APP } from "../../app/platform.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { DialogActions } from "../../app/ui/DialogActions.tsx";
import { Overlay } from "../../app/ui/Overlay.tsx";
import { useIsMobileLayout } from "../../app/ui/useIsMobileLayout.ts";
import { translate } from "../../text/translate.ts";
import { useNotificationSettingsStore } from "../settings/notificationSettingsStore.ts";
import { requestNotificationPermission } from "../settings/permission.ts";
import { hasSmallStorageQuota } from "./hasSmallStorageQuota.ts";
import "./prompt.css";

/**
 * Taken from the store once, as the module loads, so the card calls these actions without
 * subscribing to the settings.
 */
const { dismissPrompt, setEnabled } = useNotificationSettingsStore.getState();

export function PromptCard() {
  const isPrivate = useIsPrivateWindow();
  const [busy, setBusy] = useState(false);
  // Undefined means that the storage check still runs, while false means an ordinary window. The
  // return has to stay below the hooks, since React needs them called in the same order at each
  // render.
  if (isPrivate === undefined) return null;

  async function turnOn(): Promise<void> {
    setBusy(true);
    try {
      // A refusal is an answer too: alerts stay off, but the prompt is dismissed all the same. A
      // thrown error skips both steps, so the card stays.
      if ((await requestNotificationPermission()) === "granted") setEnabled(true);
      dismissPrompt();
    } catch (error) {
      // The phone couldn't ask. The question stays, so that the user can try again.
      console.warn("[NotificationPrompt] Couldn't ask for the permission:", error);
    } finally {
      // Runs after a failure as well; otherwise the button would stay busy and the user couldn't
      // try again.
      setBusy(false);
    }
  }

  const Icon = isPrivate ? TriangleAlert : Bell;
  const title = translate(isPrivate ? "app.alerts.privateTitle" : "app.alerts.title");
  return (
    <Place
      title={title}
      sheetTitle={isPrivate ? translate("app.alerts.privateSheetTitle") : title}
      testId={isPrivate ? "notification-prompt-incognito" : "notification-prompt"}
      text={translate(
        isPrivate ? "app.alerts.privateBody" : IS_NATIVE_APP ? "app.alerts.bodyApp" : "app.alerts.bodyWeb",
      )}
      icon={<Icon className={isPrivate ? "icon warn" : "icon"} aria-hidden />}
    >
      <ActionButton
        tone={isPrivate ? "primary" : "secondary"}
        onClick={dismissPrompt}
        data-testid="button-notification-prompt-dismiss"
      >
        {translate(isPrivate ? "app.alerts.gotIt" : "app.alerts.notNow")}
      </ActionButton>
      {!isPrivate && (
        <ActionButton
          tone="primary"
          busy={busy}
          onClick={() => void turnOn()}
          data-testid="button-notification-prompt-enable"
        >
          {translate("app.alerts.title")}
        </ActionButton>
      )}
    </Place>
  );
}

interface PlaceProps {
  title: string;
  /**
   * Goes to the Overlay alone, so the corner card doesn't show it. Outside a private window it is
   * the same text as the title.
   */
  sheetTitle: string;
  text: string;
  icon: ReactNode;
  testId: string;
  children: ReactNode;
}

/** A sheet on a phone; on a wide window a card in the corner, which leaves the chats usable. */
function Place({ title, sheetTitle, text, icon, testId, children }: PlaceProps) {
  const phone = useIsMobileLayout();
  // Keeps the element IDs unique in the page, so that the corner card's label and description
  // point at its own heading and text.
  const id = useId();
  const content = (
    <>
      <h2 className="prompt-title" id={`${id}-title`}>
        {icon}
        {title}
      </h2>
      <p id={`${id}-text`}>{text}</p>
      <DialogActions>{children}</DialogActions>
    </>
  );
  if (phone) {
    // Closing the sheet counts as "not now": onClose calls the same dismissPrompt as the button.
    return (
      <Overlay open onClose={dismissPrompt} title={sheetTitle}>
        <span className="prompt-handle" aria-hidden />
        <div className="prompt" data-testid={testId}>
          {content}
        </div>
      </Overlay>
    );
  }
  return (
    <div
      className="prompt prompt-card"
      role="dialog"
      aria-labelledby={`${id}-title`}
      aria-describedby={`${id}-text`}
      data-testid={testId}
    >
      {content}
    </div>
  );
}

/** Nothing until it is known: the question must not change under the user's eyes. */
function useIsPrivateWindow(): boolean | undefined {
  // In the native app the answer is known from the start, so the first render already shows the
  // question.
  const [isPrivate, setPrivate] = useState(IS_NATIVE_APP ? false : undefined);
  useEffect(() => {
    // The check turns its own errors into false, so a browser that can't estimate its storage gets
    // the ordinary question instead of an empty prompt. A quota of 100,000,000 bytes, below the
    // limit of 120,000,000, gives the private warning.
    if (!IS_NATIVE_APP) void hasSmallStorageQuota().then(setPrivate);
  }, []);
  return isPrivate;
}
