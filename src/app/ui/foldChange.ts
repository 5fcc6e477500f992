const FOLD_CHANGE = "foldchange";

/** The reader is about to open or close a long message. The list around it would otherwise run to the message's end. */
class FoldChange extends Event {
  /** In pixels; zero when it opens. */
  readonly shrinksBy: number;

  constructor(shrinksBy: number) {
    super(FOLD_CHANGE, { bubbles: true });
    this.shrinksBy = shrinksBy;
  }
}

export function announceFoldChange(fold: Element, shrinksBy: number): void {
  fold.dispatchEvent(new FoldChange(shrinksBy));
}

export function watchFolds(list: Element, onChange: (fold: Element, shrinksBy: number) => void, signal: AbortSignal) {
  const listener = (event: Event) => {
    if (event instanceof FoldChange && event.target instanceof Element) onChange(event.target, event.shrinksBy);
  };
  list.addEventListener(FOLD_CHANGE, listener, { signal });
}
