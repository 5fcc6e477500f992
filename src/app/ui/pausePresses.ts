/** As long as people need to see that something else stands there now. */
const UNSEEN_MS = 300;

/** For what has just come or moved by itself: whoever presses at that moment means what stood there before. */
export function pausePresses(element: Element | null): void {
  element?.animate({ pointerEvents: ["none", "none"] }, UNSEEN_MS);
}
