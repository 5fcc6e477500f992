import { useEffect, useMemo, useRef } from "react";
import { type Latest, latestOf } from "./latest.ts";

/** For a view's own tries at something: only the latest counts, and none once the view is gone. */
export function useLatest(): Latest {
  const shown = useRef(true);
  useEffect(() => {
    shown.current = true;
    return () => {
      shown.current = false;
    };
  }, []);
  return useMemo(() => {
    const attempts = latestOf();
    return {
      begin() {
        const isLatest = attempts.begin();
        return () => shown.current && isLatest();
      },
      drop: () => attempts.drop(),
    };
  }, []);
}
