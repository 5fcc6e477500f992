const TYPING_REFRESH_MS = 20_000;
const TYPING_IDLE_MS = 5000;

export const TYPING_TIMEOUT_MS = 30_000;

interface TypingNotices {
  /** The user changed the text, and some is there. */
  typed(): void;
  stop(): void;
}

/** Turns key presses into the few notices that tell others of them. */
export function typingNotices(send: (typing: boolean) => void): TypingNotices {
  let toldAt: number | undefined;
  let idle: ReturnType<typeof setTimeout> | undefined;

  function stop(): void {
    clearTimeout(idle);
    if (toldAt !== undefined) send(false);
    toldAt = undefined;
  }

  function typed(): void {
    clearTimeout(idle);
    idle = setTimeout(stop, TYPING_IDLE_MS);
    if (toldAt !== undefined && Date.now() - toldAt <= TYPING_REFRESH_MS) return;
    toldAt = Date.now();
    send(true);
  }

  return { typed, stop };
}
