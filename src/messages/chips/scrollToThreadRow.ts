/** Brings a row of the thread around `from` to the middle. False when the thread has no such row. */
export function scrollToThreadRow(from: Element, eventId: string): boolean {
  const row = from.closest('[data-testid="thread-scroll"]')?.querySelector(`[data-event-id="${CSS.escape(eventId)}"]`);
  const behavior = matchMedia("(prefers-reduced-motion: reduce)").matches ? "auto" : "smooth";
  row?.scrollIntoView({ block: "center", behavior });
  return Boolean(row);
}
