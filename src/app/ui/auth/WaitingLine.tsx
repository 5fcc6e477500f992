import { LoaderCircle } from "lucide-react";
import type { ReactNode } from "react";

/** Says what the app waits for, also aloud. */
export function WaitingLine({ children }: { children: ReactNode }) {
  return (
    <p role="status" className="flex items-center justify-center gap-2 text-dimmed">
      <LoaderCircle className="icon s16 spin" aria-hidden />
      {children}
    </p>
  );
}
