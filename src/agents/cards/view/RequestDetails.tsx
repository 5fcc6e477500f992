import { useRef, useState } from "react";
import { breakEndlessWords } from "../../../app/markup/breakEndlessWords.ts";
import { MarkdownView } from "../../../app/markup/MarkdownView.tsx";
import { announceFoldChange } from "../../../app/ui/foldChange.ts";
import { translate } from "../../../text/translate.ts";
import { readDetails } from "./readDetails.ts";

/** As the styles have it. */
const FOLDED_HEIGHT_PX = 66;

/** What exactly an agent wants to do. Only what can be opened is cut short: nobody is to allow what they can't see. */
export function RequestDetails({ markdown }: { markdown: string }) {
  const { code, long } = readDetails(markdown);
  const [open, setOpen] = useState(false);
  const folded = long && !open;
  const block = useRef<HTMLDivElement>(null);

  function toggle(): void {
    if (block.current) announceFoldChange(block.current, open ? block.current.offsetHeight - FOLDED_HEIGHT_PX : 0);
    setOpen(!open);
  }

  return (
    <>
      {/* The Tab key also reaches links that are folded away. */}
      <div ref={block} className="details" data-folded={folded} onFocus={folded ? toggle : undefined}>
        {code === undefined ? (
          <div data-testid="agent-card-details">
            <MarkdownView text={breakEndlessWords(markdown)} folded={folded} />
          </div>
        ) : (
          <pre data-testid="agent-card-details">{breakEndlessWords(code)}</pre>
        )}
      </div>
      {long && (
        <button type="button" className="show-all" aria-expanded={open} onClick={toggle}>
          {translate(open ? "widgets.showLess" : "widgets.showAll")}
        </button>
      )}
    </>
  );
}
