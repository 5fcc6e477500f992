import { useState } from "react";

interface Attempt {
  busy: boolean;
  /** Empty while there is none. */
  error: string;
  /** Never fails: when the work does, `error` becomes `failure`. */
  attempt(work: () => Promise<unknown>, failure: string): Promise<void>;
  clearError(): void;
}

/** For a view whose buttons start work that takes a moment and can fail. */
export function useAttempt(logTag: string): Attempt {
  const [running, setRunning] = useState(0);
  const [error, setError] = useState("");
  async function attempt(work: () => Promise<unknown>, failure: string): Promise<void> {
    setRunning((count) => count + 1);
    setError("");
    try {
      await work();
    } catch (reason) {
      console.error(logTag, reason);
      setError(failure);
    }
    setRunning((count) => count - 1);
  }
  return { busy: running > 0, error, attempt, clearError: () => setError("") };
}
