/*
 * Joins window focus, user activity and the size of an element into one answer. While it is yes,
 * an effect stands; its cleanup puts the room's newest time into a ref, and the effect's next run
 * hands that on as the start of the absence.
 */
import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from "react";
import { IS_NATIVE_APP } from "../../app/platform.ts";
import { followUserActivity } from "../../app/ui/followUserActivity.ts";
import { type Absence, newestTimeIn, timeIn } from "../../messages/unread/absence.ts";

/**
 * In a browser a visible page isn't enough, as another window may have the focus.
 */
const isAppInForeground = (): boolean =>
  document.visibilityState === "visible" && (IS_NATIVE_APP || document.hasFocus());

/**
 * Stays the same function from one drawing to the next, since React subscribes anew when it gets
 * another.
 */
function onForegroundChange(changed: () => void): () => void {
  const listening = new AbortController();
  document.addEventListener("visibilitychange", changed, { signal: listening.signal });
  for (const type of ["focus", "blur"]) window.addEventListener(type, changed, { signal: listening.signal });
  return () => listening.abort();
}

/**
 * Whether somebody is looking at an element with messages of a room, unless something covers these. By this rule alone
 * they count as read. Tells of the while that they looked elsewhere.
 */
export function useAttention(
  roomId: string,
  element: HTMLElement | null,
  isShown: boolean,
  onReturn: (absence: Absence) => void,
): boolean {
  const focused = useWindowFocused();
  const active = useUserActive();
  const visible = useElementVisible(element);
  const isThere = focused && active && visible;
  const isLooking = isThere && isShown;
  // Leaves out isShown: who waits in front of a chat that is still opening hasn't been away.
  const leftAt = useRef(isThere ? undefined : newestTimeIn(roomId));
  // A new onReturn mustn't run the effect again, or its cleanup would note an absence that never
  // was.
  const tellOfReturn = useEffectEvent(onReturn);
  useEffect(() => {
    if (!isLooking) return undefined;
    const from = leftAt.current;
    if (from !== undefined) tellOfReturn({ from, until: timeIn(roomId) });
    return () => void (leftAt.current = newestTimeIn(roomId));
  }, [roomId, isLooking]);
  return isLooking;
}

function useWindowFocused(): boolean {
  return useSyncExternalStore(onForegroundChange, isAppInForeground);
}

function useUserActive(): boolean {
  const [active, setActive] = useState(true);
  useEffect(() => followUserActivity(setActive), []);
  return active;
}

/** Whether an element takes up room on the screen. */
function useElementVisible(element: HTMLElement | null): boolean {
  const [visible, setVisible] = useState(true);
  useEffect(() => {
    if (!element) return undefined;
    const measure = () => {
      const { width, height } = element.getBoundingClientRect();
      setVisible(width > 0 && height > 0);
    };
    // Observing also reports once at the start, which replaces the assumed true by a real
    // measurement.
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [element]);
  return visible;
}
