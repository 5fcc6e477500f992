import { type ComponentProps, type ReactNode, useRef, useState } from "react";
import { useOverflows } from "../../app/ui/useOverflows.ts";
import { translate } from "../../text/translate.ts";

interface ChangeQuoteProps extends ComponentProps<"blockquote"> {
  children: ReactNode;
  moreTestId?: string;
}

/** What somebody wrote with a change: three lines of it, and the rest on demand. Key it by the text. */
export function ChangeQuote({ children, moreTestId, ...rest }: ChangeQuoteProps) {
  const box = useRef<HTMLDivElement>(null);
  const [open, setOpen] = useState(false);
  const overflows = useOverflows(box, open);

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
