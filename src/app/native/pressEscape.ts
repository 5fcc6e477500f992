/** Closes a dialog, a menu or a list the way that its own keys do, which may first lead back inside it. */
export function pressEscape(surface: Element): void {
  const focused = document.activeElement;
  const target = focused && surface.contains(focused) ? focused : surface;
  target.dispatchEvent(
    new KeyboardEvent("keydown", { key: "Escape", code: "Escape", bubbles: true, cancelable: true }),
  );
}
