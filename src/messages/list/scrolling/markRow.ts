const MARK_MS = 2500;

/** Tints what a row says for a moment, without its date and unread line. The answer ends that early. */
export function markRow(row: Element): () => void {
  const content = row.lastElementChild;
  const unmark = () => {
    clearTimeout(timer);
    content?.removeAttribute("data-marked");
  };
  const timer = setTimeout(unmark, MARK_MS);
  content?.setAttribute("data-marked", "");
  return unmark;
}
