import { LockKeyhole } from "lucide-react";
import { useEffect, useState } from "react";
import { translate } from "../../text/translate.ts";
import { diagnoseWaitingMessage, waitedFor, WAITING_CHECK_MS } from "./diagnoseWaitingMessage.ts";

/** Most keys come within this time, and then nobody needs to know that they were late. */
const UNSEEN_MS = 1000;

/** Stands for a message whose key hasn't come. */
export function WaitingMessage({ eventId, roomId }: { eventId: string; roomId: string }) {
  const [seen, setSeen] = useState(() => waitedFor(eventId) >= UNSEEN_MS);

  useEffect(() => {
    const waited = waitedFor(eventId);
    const timers = [
      setTimeout(() => setSeen(true), UNSEEN_MS - waited),
      setTimeout(() => void diagnoseWaitingMessage(roomId, eventId), WAITING_CHECK_MS - waited),
    ];
    return () => timers.forEach(clearTimeout);
  }, [roomId, eventId]);

  return (
    <p className="waiting-message" data-seen={seen}>
      <LockKeyhole className="icon s12" aria-hidden />
      {translate("widgets.message.waiting")}
    </p>
  );
}
