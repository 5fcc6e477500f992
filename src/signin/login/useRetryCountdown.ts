/*
 * Keeps a deadline and the last clock reading together in state, and derives the seconds left from
 * their difference.
 */
import { useEffect, useState } from "react";

interface RetryCountdown {
  secondsLeft: number;
  start(milliseconds: number): void;
}

/** Counts the wait that the server asked for, second by second. */
export function useRetryCountdown(): RetryCountdown {
  const [{ retryAt, now }, setTimes] = useState({ retryAt: 0, now: 0 });
  const running = retryAt > now;

  useEffect(() => {
    if (!running) return undefined;
    const timer = setInterval(() => {
      setTimes((times) => ({ ...times, now: Date.now() }));
    }, 1000);
    return () => clearInterval(timer);
  }, [running]);

  // After start(2500) this gives 3, then about 2 and 1 as the ticks come, and 0 once the deadline
  // has passed.
  return {
    secondsLeft: Math.max(0, Math.ceil((retryAt - now) / 1000)),
    start(milliseconds) {
      const now = Date.now();
      setTimes({ retryAt: now + milliseconds, now });
    },
  };
}
