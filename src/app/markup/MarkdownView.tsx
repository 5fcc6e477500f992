import { type ReactNode, useLayoutEffect, useMemo, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { useTextLinkClick } from "../links/useTextLinkClick.ts";
import { classNames } from "../ui/classNames.ts";
import { withoutDirectionControls } from "../values/withoutDirectionControls.ts";
import { type MarkdownInlineParts, markdownWithSlots } from "./markdownWithSlots.ts";
import { renderMarkdownBeginning, renderMarkdownHtml } from "./renderMarkdownHtml.ts";

interface MarkdownViewProps {
  text: string;
  className?: string;
  /** The rest is hidden: only the beginning is drawn. */
  folded?: boolean;
  /** Views that stand in the text. Keep it the same object. */
  inline?: MarkdownInlineParts<ReactNode>;
}

/** Anybody's Markdown, outside a bubble. */
export function MarkdownView({ text, className, folded = false, inline }: MarkdownViewProps) {
  const container = useRef<HTMLDivElement>(null);
  const routeLinkClick = useTextLinkClick();
  const [portals, setPortals] = useState<ReactNode[]>([]);
  const { html, parts } = useMemo(() => {
    if (inline) return markdownWithSlots(text, inline);
    return { html: folded ? renderMarkdownBeginning(text).html : renderMarkdownHtml(text), parts: [] };
  }, [text, folded, inline]);
  // Any new object would take the place of a link that is being pressed.
  const inside = useMemo(() => ({ __html: withoutDirectionControls(html) }), [html]);

  useLayoutEffect(() => {
    const slots = container.current?.querySelectorAll<HTMLElement>("[data-md-inline]") ?? [];
    setPortals([...slots].map((slot, place) => createPortal(parts[Number(slot.dataset.mdInline)], slot, place)));
  }, [parts]);

  return (
    <>
      <div
        ref={container}
        className={classNames("prose message-with-mentions", className)}
        dangerouslySetInnerHTML={inside}
        onClick={routeLinkClick}
      />
      {portals}
    </>
  );
}
