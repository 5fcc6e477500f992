import { LoaderCircle } from "lucide-react";

/** A spinner in the middle of its place. */
export function Waiting({ late = false, testId = "contacts-waiting" }: { late?: boolean; testId?: string }) {
  return (
    <div className={late ? "empty comes-late" : "empty"} role="status" aria-busy data-testid={testId}>
      <LoaderCircle className="icon s24 spin text-accent" aria-hidden />
    </div>
  );
}
