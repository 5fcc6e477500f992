/*
 * Turns an element's touches into points for a swipe, which ends in closing a panel or in
 * navigating to `backRoute`. The element comes through the returned setter, and the listeners live
 * as long as the effect that added them.
 */
import { useEffect, useState } from "react";
import { useNavigate } from "react-router";
import { IS_IOS, IS_NATIVE_APP } from "../platform.ts";
import { closeTopOverlay } from "./closeStack.ts";
import { createEdgeSwipe } from "./edgeSwipe.ts";

interface EdgeSwipeOptions {
  backRoute: string;
  enabled?: boolean;
  threshold?: number;
  edgeWidth?: number;
}

/** On the iOS app, a swipe from the left edge closes the topmost panel or goes back. Gives the setter of the element that listens. */
export function useEdgeSwipeBack({ backRoute, enabled = true, threshold = 80, edgeWidth = 30 }: EdgeSwipeOptions) {
  // State instead of a ref: when the element appears or changes, the hook renders again and the
  // effect moves the listeners.
  const [element, setElement] = useState<HTMLElement | null>(null);
  const navigate = useNavigate();
  const listening = enabled && IS_NATIVE_APP && IS_IOS;

  useEffect(() => {
    if (!element || !listening) return;
    const swipe = createEdgeSwipe(
      () => {
        // The route changes only when no panel was there to close.
        if (!closeTopOverlay()) void navigate(backRoute);
      },
      threshold,
      edgeWidth,
    );
    const follow = (handle: (point: { x: number; y: number }) => void) => (event: TouchEvent) => {
      // Only the first finger counts.
      const touch = event.touches[0];
      if (touch) handle({ x: touch.clientX, y: touch.clientY });
    };
    // Kept in constants, because removing a listener takes the very function that was added.
    const onStart = follow(swipe.start);
    const onMove = follow(swipe.move);
    element.addEventListener("touchstart", onStart, { passive: true });
    element.addEventListener("touchmove", onMove, { passive: true });
    element.addEventListener("touchend", swipe.end, { passive: true });
    return () => {
      element.removeEventListener("touchstart", onStart);
      element.removeEventListener("touchmove", onMove);
      element.removeEventListener("touchend", swipe.end);
    };
  }, [element, listening, backRoute, threshold, edgeWidth, navigate]);

  return setElement;
}
