import { type ComponentProps, type ReactNode, useLayoutEffect, useRef, useState } from "react";
import { translate } from "../../text/translate.ts";

interface ChangeQuoteProps extends ComponentProps<"blockquote"> {
  children: ReactNode;
  moreTestId?: string;
}

/** What somebody wrote with a change: three lines of it, and the rest on demand. Key it by the text. */
export function ChangeQuote({ children, moreTestId, ...rest }: ChangeQuoteProps) {
  const box = useRef<HTMLDivElement>(null);
  const [open, setOpen] = useState(false);
  const [overflows, setOverflows] = useState(false);

  // The observer tells the first size as well, and every one that an edit or a new width brings.
  useLayoutEffect(() => {
    const element = box.current;
    if (!element || open) return undefined;
    const measure = () => setOverflows(element.scrollHeight > element.clientHeight + 1);
    measure();
    const sizes = new ResizeObserver(measure);
    for (const each of [element, ...element.children]) sizes.observe(each);
    return () => sizes.disconnect();
  }, [open]);

  return (
    <blockquote className="change-quote" {...rest}>
      <div ref={box} data-open={open}>
        {children}
      </div>
      {overflows && !open && (
        <button type="button" onClick={() => setOpen(true)} data-testid={moreTestId}>
          {translate("widgets.showAll")}
        </button>
      )}
    </blockquote>
  );
}
