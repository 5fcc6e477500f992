import { TriangleAlert } from "lucide-react";
import { useSyncExternalStore } from "react";
import { translate } from "../../text/translate.ts";
import { owesWithdrawal } from "../backup/owedWithdrawal.ts";

const LOOK_EVERY_MS = 1000;

function keepLooking(look: () => void): () => void {
  const timer = setInterval(look, LOOK_EVERY_MS);
  return () => clearInterval(timer);
}

/**
 * Says that the earlier password and code still open the history, for as long as they do. `stays`: this device could
 * neither withdraw them nor note that down for later.
 */
export function OldCodeNotice({ userId, stays }: { userId: string; stays: boolean }) {
  const owed = useSyncExternalStore(keepLooking, () => owesWithdrawal(userId));
  if (!owed && !stays) return null;
  return (
    <p
      role="status"
      className="flex gap-2 rounded-card bg-warning-tint p-3 type-label font-normal text-warning"
      data-testid="old-backup-code-notice"
    >
      <TriangleAlert className="icon s16 mt-0.5" aria-hidden />
      {translate(stays ? "settings.chatHistory.oldCodeStays" : "settings.chatHistory.oldCodeOwed")}
    </p>
  );
}
