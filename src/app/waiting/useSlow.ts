import { useEffect, useState } from "react";

/** True once something has been waiting for so long; without a time, that the user wonders. */
export function useSlow(waiting: boolean, afterMs = 12_000): boolean {
  const [slow, setSlow] = useState(false);
  useEffect(() => {
    if (!waiting) return undefined;
    const timer = setTimeout(() => setSlow(true), afterMs);
    return () => {
      clearTimeout(timer);
      setSlow(false);
    };
  }, [waiting, afterMs]);
  return slow;
}
