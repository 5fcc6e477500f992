const FIRST_RETRY_MS = 1000;
const LONGEST_RETRY_MS = 30_000;
const NEXT_FILL_MS = 250;

/** Who asks: the user at the top of the list, a list too short to scroll, or a search for a row. */
export type LoadReason = "scroll" | "fill" | "search";

export interface OlderRowsState {
  /** The latest load was not the list filling itself: the user is told of it. */
  announced: boolean;
  failed: boolean;
  startReached: boolean;
}

interface OlderRowsSource {
  /** Answers false when nothing older exists. Absent while no load can start. */
  loader(): ((reason: LoadReason) => Promise<boolean>) | undefined;
  rowCount(): number;
  isNearTop(): boolean;
  onChange(state: Partial<OlderRowsState>): void;
  /** A pause is over, and the user still waits at the top. */
  onRetry(): void;
  /** A load or a pause is over: whoever still lacks rows may ask again. */
  onIdle(): void;
}

interface OlderRows {
  /** Whether a load started. */
  load(reason: LoadReason): boolean;
  stop(): void;
}

/** Loads older rows one load at a time, with a pause that doubles while loads bring nothing. */
export function loadOlderRowsFrom(source: OlderRowsSource): OlderRows {
  let running = false;
  let stopped = false;
  let startReached = false;
  let failedAt = -Infinity;
  let delay = FIRST_RETRY_MS;
  let pause: ReturnType<typeof setTimeout> | undefined;

  function load(reason: LoadReason): boolean {
    const loadMore = source.loader();
    // The user may try before the pause is over, but one turn of a wheel is dozens of events.
    const mustWait = reason === "scroll" ? Date.now() - failedAt < FIRST_RETRY_MS : pause !== undefined || startReached;
    if (!loadMore || running || stopped || mustWait) return false;
    running = true;
    clearTimeout(pause);
    pause = undefined;
    const rowsBefore = source.rowCount();
    source.onChange({ announced: reason !== "fill" && !startReached });
    // The rows are drawn by the next task.
    loadMore(reason).then(
      (mayHaveMore) => setTimeout(settle, 0, reason, rowsBefore, mayHaveMore ? "more" : "start"),
      () => setTimeout(settle, 0, reason, rowsBefore, "failed"),
    );
    return true;
  }

  function settle(reason: LoadReason, rowsBefore: number, result: "more" | "start" | "failed"): void {
    if (stopped) return;
    const failed = result === "failed";
    running = false;
    startReached = result === "start";
    failedAt = failed ? Date.now() : -Infinity;
    if (!failed && (startReached || source.rowCount() > rowsBefore)) {
      delay = FIRST_RETRY_MS;
    } else if (!failed && reason === "fill") {
      delay = FIRST_RETRY_MS;
      pause = setTimeout(retry, NEXT_FILL_MS, reason);
    } else {
      pause = setTimeout(retry, delay, reason);
      delay = Math.min(delay * 2, LONGEST_RETRY_MS);
    }
    source.onChange({ failed, startReached });
    source.onIdle();
  }

  function retry(reason: LoadReason): void {
    pause = undefined;
    failedAt = -Infinity;
    source.onIdle();
    if (reason === "fill" || !source.isNearTop() || running) return;
    source.onRetry();
    // Somebody else is loading just now: the user at the top still waits for rows.
    if (!load("scroll")) pause = setTimeout(retry, FIRST_RETRY_MS, reason);
  }

  return {
    load,
    stop() {
      stopped = true;
      clearTimeout(pause);
    },
  };
}
