import { type FocusEvent, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from "react";
import { announceFoldChange } from "../../app/ui/foldChange.ts";
import { translate } from "../../text/translate.ts";

const FOLD_HEIGHT_PX = 294;
/** A body's box reaches beyond its lines, by 4 pixels above and below. */
const FOLD_ABOVE_PX = FOLD_HEIGHT_PX * 1.6 + 8;

interface LongMessageFoldProps {
  contentKey: string;
  children: ReactNode;
  /** The children are only the beginning, until `onOpen`. */
  goesOn?: boolean;
  onOpen?: () => void;
}

/** Cuts a very tall body short until the user asks for all of it. */
export function LongMessageFold({ contentKey, children, goesOn = false, onOpen }: LongMessageFoldProps) {
  const frame = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const [tall, setTall] = useState(false);
  const long = tall || goesOn;
  const [expanded, setExpanded] = useState(false);

  // Written past React, so that the list, which keeps its place right after this, measures the row as it will be painted.
  useLayoutEffect(() => {
    const isTallNow = isTall(content.current);
    frame.current?.toggleAttribute("data-long", isTallNow || goesOn);
    setTall(isTallNow);
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- new content, or a new height, wants a new measure
  }, [contentKey, long, goesOn]);

  useEffect(() => {
    const element = content.current;
    return element ? watchSize(element, () => setTall(isTall(element))) : undefined;
  }, []);

  function toggle(): void {
    if (!content.current) return;
    announceFoldChange(content.current, expanded ? content.current.offsetHeight - FOLD_HEIGHT_PX : 0);
    setExpanded(!expanded);
    onOpen?.();
  }

  /** The Tab key also reaches the links that are folded away. */
  function showFocused({ target, currentTarget }: FocusEvent): void {
    if (long && !expanded && target.getBoundingClientRect().top > currentTarget.getBoundingClientRect().bottom)
      toggle();
  }

  return (
    <div ref={frame} className="fold" data-expanded={expanded}>
      <div className="fold-window" onFocus={showFocused}>
        <div ref={content}>{children}</div>
      </div>
      {long && (
        <button type="button" aria-expanded={expanded} onClick={toggle}>
          {translate(expanded ? "widgets.showLess" : "widgets.showAll")}
        </button>
      )}
    </div>
  );
}

const isTall = (element: Element | null): boolean => element !== null && element.scrollHeight > FOLD_ABOVE_PX;

const watchers = new WeakMap<Element, () => void>();
let sizes: ResizeObserver | undefined;

/** Pictures and fonts arrive late. One observer serves all bodies. */
function watchSize(element: Element, changed: () => void): () => void {
  sizes ??= new ResizeObserver((entries) => entries.forEach(({ target }) => watchers.get(target)?.()));
  watchers.set(element, changed);
  sizes.observe(element);
  return () => sizes?.unobserve(element);
}
