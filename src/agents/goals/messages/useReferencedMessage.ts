/*
 * Loads a message on mounting and again whenever watchMessageChanges names its ID. Until the first
 * load is done, the answer comes from peekReferencedMessage.
 */
import { useEffect, useState } from "react";
import { useLatest } from "../../../app/waiting/useLatest.ts";
import { loadReferencedMessage, peekReferencedMessage, type ReferencedMessage } from "./referencedMessage.ts";
import { watchMessageChanges } from "./watchMessageChanges.ts";

/** A message as it is now. It follows its edits, its deletion and the arrival of its key. */
export function useReferencedMessage(roomId: string, eventId: string): ReferencedMessage | undefined {
  // The ID is kept with the message, so that after a switch to another event the former message
  // isn't shown for it.
  const [loaded, setLoaded] = useState<{ eventId: string; message: ReferencedMessage }>();
  const loads = useLatest();

  useEffect(() => {
    async function load(): Promise<void> {
      // Loads can overlap when changes follow quickly; an overtaken one must not replace the newer
      // result.
      const isLatest = loads.begin();
      const message = await loadReferencedMessage(roomId, eventId, true);
      if (isLatest()) setLoaded({ eventId, message });
    }
    void load();
    return watchMessageChanges(roomId, (changedId) => {
      if (changedId === eventId) void load();
    });
  }, [roomId, eventId, loads]);

  return loaded?.eventId === eventId ? loaded.message : peekReferencedMessage(roomId, eventId);
}
