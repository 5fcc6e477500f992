/*
 * Links the phone's notifications with the app in both directions. A tap opens the chat and may
 * carry an answer to a request, while the preview setting and the language go to the phone, at the
 * start and whenever the preview setting changes. The function that `startPhoneSide` returns
 * undoes all of this.
 */
import { answerRequestFromNotification } from "../../agents/cards/answerFromNotification.ts";
import { prefetchEventContext } from "../../app/client/events/eventContext.ts";
import { chatPath } from "../../app/links/chatPath.ts";
import { type NotificationOpen, Push } from "../../app/native/plugins.ts";
import { IS_ANDROID } from "../../app/platform.ts";
import { parseQuickAnswer } from "../../model/cards/quickAnswers.ts";
import { resolveAppLanguage } from "../../text/language.ts";
import { probeHomeserver } from "../openWatch.ts";
import { useNotificationSettingsStore } from "../settings/notificationSettingsStore.ts";
import { reportAlertOpenTiming } from "./alertOpenTiming.ts";

export type GoTo = (path: string) => void;

/** Follows the phone's notifications, and tells the phone how to show them. */
export function startPhoneSide(goTo: GoTo): () => void {
  const listeners = [Push.addListener("open", (tap) => openFromPhone(tap, goTo))];
  if (IS_ANDROID) {
    listeners.push(
      Push.addListener("arrived", ({ roomId, eventId }) => {
        // Both run before any tap, so that the connection is awake and the message's surroundings
        // are already asked for when the user opens it.
        probeHomeserver();
        prefetchEventContext(roomId, eventId);
      }),
    );
  }
  configure(useNotificationSettingsStore.getState().showMessagePreview);
  const stopFollowing = useNotificationSettingsStore.subscribe(({ showMessagePreview }, before) => {
    // The store tells of each change, also of those that don't matter to the phone.
    if (showMessagePreview !== before.showMessagePreview) configure(showMessagePreview);
  });
  return () => {
    stopFollowing();
    // The handle comes by promise, so a listener is removed even if the stop comes before its
    // registration is through.
    for (const listener of listeners) void listener.then((handle) => handle.remove());
  };
}

function configure(showPreview: boolean): void {
  // An older app shows its notifications as it always did.
  Push.configure({ showPreview, language: resolveAppLanguage() }).catch(() => undefined);
}

function openFromPhone({ roomId = "", eventId, threadId, answer, requestId }: NotificationOpen, goTo: GoTo): void {
  // Starts before the chat opens, so that the measured time includes the way there.
  reportAlertOpenTiming(eventId);
  if (roomId) goTo(chatPath(roomId, eventId, threadId));
  const given = parseQuickAnswer(answer ?? "");
  // A plain tap ends here. An answer needs the event that it belongs to.
  if (!eventId || !given) return;
  const target = { roomId, requestId: requestId ?? "", threadId: threadId ?? "" };
  answerRequestFromNotification(eventId, given, undefined, target).catch((error: unknown) =>
    console.error("[Notifications] Answer from alert failed:", error),
  );
}
