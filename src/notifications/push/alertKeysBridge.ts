/** The side of the phone app that shows notifications while the app is closed, and needs room keys to read them. */
interface AlertKeysBridge {
  /** Takes room keys as JSON text; answers whether they were kept. */
  put(sessions: string): boolean;
  /** Drops a room's keys; with an empty text all. */
  forget(roomId: string): void;
  /** Describes a notification that could not be read since the last call. */
  takeOutcome?(): string | null | undefined;
}

declare global {
  interface Window {
    WyndlarkAlertKeys?: AlertKeysBridge;
    webkit?: { messageHandlers?: { wyndlarkAlertKeys?: { postMessage(message: string): void } } };
  }
}

/** Looked up anew at every use; there is none in a browser. */
export function alertKeysBridge(): AlertKeysBridge | undefined {
  if (window.WyndlarkAlertKeys) return window.WyndlarkAlertKeys;
  const handler = window.webkit?.messageHandlers?.wyndlarkAlertKeys;
  if (!handler) return undefined;
  // oxlint-disable-next-line unicorn/require-post-message-target-origin -- The receiver is no window.
  const post = (message: string) => handler.postMessage(message);
  return {
    put(sessions) {
      post(`{"op":"put","sessions":${sessions}}`);
      return true;
    },
    forget: (roomId) => post(JSON.stringify({ op: "forget", roomId })),
  };
}
