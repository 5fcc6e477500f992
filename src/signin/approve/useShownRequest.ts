import { useMemo, useRef, useState } from "react";

/**
 * The request that a sheet shows. One that is being answered, or whose answer failed, stays until it's dismissed,
 * whatever else comes in.
 */
export function useShownRequest<Request extends { id: string }>(dismissed: Set<string>) {
  const [request, setRequest] = useState<Request>();
  const heldId = useRef<string>(undefined);

  const steps = useMemo(
    () => ({
      show(open: Request | undefined): void {
        if (heldId.current === undefined) setRequest((shown) => (shown?.id === open?.id ? shown : open));
      },
      /** Not offered again, but on the screen until it's dismissed. */
      hold(id: string): void {
        heldId.current = id;
        dismissed.add(id);
      },
      dismiss(id: string): void {
        dismissed.add(id);
        if (heldId.current === id) heldId.current = undefined;
        // The answer to one that was closed can end when the next is on the screen.
        setRequest((shown) => (shown?.id === id ? undefined : shown));
      },
    }),
    [dismissed],
  );
  return { request, ...steps };
}
