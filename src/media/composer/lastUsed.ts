import { useEffect } from "react";

/** By room, the draft ID of the composer that the user wrote in or pressed last: the chat's own or that of a thread. */
const lastUsed = new Map<string, string>();

export const noteUse = (roomId: string, draftId: string): void => void lastUsed.set(roomId, draftId);

export const wasUsedLast = (roomId: string, draftId: string): boolean => lastUsed.get(roomId) === draftId;

/** How each composer on screen takes the focus, by draft ID. */
const ready = new Map<string, () => void>();

export function standReady(draftId: string, takeFocus: () => void): () => void {
  ready.set(draftId, takeFocus);
  return () => void ready.delete(draftId);
}

/** What is typed next goes where the user wrote last. Never on a phone: that would bring the keyboard up. */
export function returnToWriting(roomId: string): void {
  const takeFocus = ready.get(lastUsed.get(roomId) ?? roomId) ?? ready.get(roomId);
  takeFocus?.();
}

/** With something that lies over a chat or beside it goes whatever had the focus in it. */
export function useReturnToWriting(roomId: string, isThere: boolean): void {
  useEffect(() => {
    if (!isThere) return undefined;
    return () => {
      if (document.activeElement === document.body) returnToWriting(roomId);
    };
  }, [roomId, isThere]);
}
