interface OpenPanel {
  openedAs: number;
  close: () => void;
}

/** The panels that the back gesture may close, the most recently opened last. */
const closeStack: OpenPanel[] = [];
let opened = 0;
let tellOfChange = () => {};

/** The place of a panel that opens now, among all that opened on this page. */
export function nextPlace(): number {
  return ++opened;
}

/** Adds a panel at its place; the answer takes it out again, wherever it stands then. */
export function addToCloseStack(panel: OpenPanel): () => void {
  const above = closeStack.findIndex((other) => other.openedAs > panel.openedAs);
  closeStack.splice(above < 0 ? closeStack.length : above, 0, panel);
  tellOfChange();
  return () => {
    closeStack.splice(closeStack.indexOf(panel), 1);
    tellOfChange();
  };
}

export const hasOpenPanel = (): boolean => closeStack.length > 0;

/** For the one that needs to know whenever a panel has opened or closed. */
export function followCloseStack(listener: () => void): void {
  tellOfChange = listener;
}

/** Asks the topmost panel to close. It leaves the list once its owner has closed it. */
export function closeTopOverlay(): boolean {
  const top = closeStack.at(-1);
  top?.close();
  return top !== undefined;
}
