/*
 * A spinner with a text, which screen readers announce as a status.
 */
import { LoaderCircle } from "lucide-react";

export function BusyLine({ text }: { text: string }) {
  return (
    <p className="busy-line" role="status" aria-busy>
      <LoaderCircle className="icon s16 spin" aria-hidden />
      {text}
    </p>
  );
}
