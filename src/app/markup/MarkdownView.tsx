import { type ReactNode, useLayoutEffect, useMemo, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { useTextLinkClick } from "../links/useTextLinkClick.ts";
import { classNames } from "../ui/classNames.ts";
import { withoutDirectionControls } from "../values/withoutDirectionControls.ts";
import { type MarkdownInlineParts, markdownWithSlots } from "./markdownWithSlots.ts";
import { renderMarkdownHtml } from "./renderMarkdownHtml.ts";

interface MarkdownViewProps {
  text: string;
  className?: string;
  /** Views that stand in the text. Keep it the same object. */
  inline?: MarkdownInlineParts<ReactNode>;
}

/** Anybody's Markdown, outside a bubble. */
export function MarkdownView({ text, className, inline }: MarkdownViewProps) {
  const container = useRef<HTMLDivElement>(null);
  const routeLinkClick = useTextLinkClick();
  const [portals, setPortals] = useState<ReactNode[]>([]);
  const { inside, parts } = useMemo(() => {
    const made = inline ? markdownWithSlots(text, inline) : { html: renderMarkdownHtml(text), parts: [] };
    return { inside: { __html: withoutDirectionControls(made.html) }, parts: made.parts };
  }, [text, inline]);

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
