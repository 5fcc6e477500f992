import { useState } from "react";

/** What is said, or how it's told from the reason. */
type Failure = string | ((reason: unknown) => string);

interface Attempt {
  busy: boolean;
  /** Empty while there is none. */
  error: string;
  /** Never fails: when the work does, `error` becomes `failure`. */
  attempt(work: () => Promise<unknown>, failure: Failure): Promise<void>;
  clearError(): void;
}

/** For a view whose buttons start work that takes a moment and can fail. */
export function useAttempt(logTag: string): Attempt {
  const [running, setRunning] = useState(0);
  const [error, setError] = useState("");
  async function attempt(work: () => Promise<unknown>, failure: Failure): Promise<void> {
    setRunning((count) => count + 1);
    setError("");
    try {
      await work();
    } catch (reason) {
      console.error(logTag, reason);
      setError(typeof failure === "string" ? failure : failure(reason));
    }
    setRunning((count) => count - 1);
  }
  return { busy: running > 0, error, attempt, clearError: () => setError("") };
}
