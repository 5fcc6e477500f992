const CLICK_GUARD_MS = 600;

/**
 * For the end of a touch that has done something already, such as opening a menu: the browser may still take it for a
 * click, on whatever lies under the finger by now.
 */
export function swallowNextClick(): void {
  const over = new AbortController();
  const options = { capture: true, signal: over.signal };
  const end = () => over.abort();
  addEventListener("pointerdown", end, options);
  addEventListener(
    "click",
    (click) => {
      click.preventDefault();
      click.stopPropagation();
      end();
    },
    options,
  );
  setTimeout(end, CLICK_GUARD_MS);
}
