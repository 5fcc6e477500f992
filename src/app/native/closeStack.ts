interface OpenPanel {
  openedAs: number;
  close: () => void;
}

/** The panels that the back gesture may close, the most recently opened last. */
const closeStack: OpenPanel[] = [];
let opened = 0;

/** The place of a panel that opens now, among all that opened on this page. */
export function nextPlace(): number {
  return ++opened;
}

/** Adds a panel at its place; the answer takes it out again, wherever it stands then. */
export function addToCloseStack(panel: OpenPanel): () => void {
  const above = closeStack.findIndex((other) => other.openedAs > panel.openedAs);
  closeStack.splice(above < 0 ? closeStack.length : above, 0, panel);
  return () => void closeStack.splice(closeStack.indexOf(panel), 1);
}

/** Asks the topmost panel to close. It leaves the list once its owner has closed it. */
export function closeTopOverlay(): boolean {
  const top = closeStack.at(-1);
  top?.close();
  return top !== undefined;
}
