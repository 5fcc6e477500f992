import { useEffect, useEffectEvent, useRef } from "react";
import { NavigationType, useLocation, useNavigationType } from "react-router";
import { returnToWriting } from "../../media/composer/lastUsed.ts";
import { uncoverChat } from "../page/sidePaneStore.ts";

/** Whoever is sent to the chat that is open already, as by a link in a text that covers it, wants to see it. */
export function useReturnToChat(roomId: string, showMessages: () => void): void {
  const { key, search } = useLocation();
  const isSent = useNavigationType() === NavigationType.Push && search === "";
  const last = useRef({ roomId, key });
  const onReturn = useEffectEvent(() => {
    showMessages();
    uncoverChat();
    // Once it is uncovered.
    requestAnimationFrame(() => returnToWriting(roomId));
  });
  useEffect(() => {
    const isReturn = last.current.roomId === roomId && last.current.key !== key;
    last.current = { roomId, key };
    if (isReturn && isSent) onReturn();
  }, [roomId, key, isSent]);
}
