/*
 * Draws the buttons beside a message and tells its caller whenever the row around them changes
 * size. With a full fit it offers reacting and replying directly and leaves the rest to the menu;
 * with a smaller fit one button stands for everything.
 */
import { Ellipsis, FaceSlightlySmilingPlus } from "lucide-react";
import { useEffect, useEffectEvent, useRef } from "react";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { translate } from "../../text/translate.ts";
import { type MessageFacts, replyEntries } from "./menuEntries.ts";
import type { ToolbarFit } from "./placement.ts";

interface HoverToolbarProps {
  fit: ToolbarFit;
  menuOpen: boolean;
  facts: MessageFacts;
  onReact: (button: HTMLElement) => void;
  onMore: (anchor: HTMLElement, mode: "all" | "more") => void;
  /** A side pane that opens leaves less room beside the bubble. */
  onRowResize: (row: Element) => void;
}

export function HoverToolbar({ fit, menuOpen, facts, onReact, onMore, onRowResize }: HoverToolbarProps) {
  const toolbar = useRef<HTMLDivElement>(null);
  // The observer is set up once, yet this calls the `onRowResize` of the latest render, so a new
  // callback needs no new observer.
  const fitAgain = useEffectEvent(onRowResize);
  useEffect(() => {
    // The row belongs to an ancestor outside this component, so it is looked up in the DOM;
    // without one nothing is observed.
    const row = toolbar.current?.closest(".message");
    if (!row) return undefined;
    // A ResizeObserver also reports once when it starts to observe, so the fit is asked for again
    // soon after mounting, not only after a change.
    const size = new ResizeObserver(() => fitAgain(row));
    size.observe(row);
    return () => size.disconnect();
  }, []);

  // "compact" and "corner" draw the same single button and differ only in `data-fit`. That button
  // must then ask for mode "all", as the replies and reactions are not on the toolbar.
  const full = fit === "full";
  const moreLabel = translate(full ? "widgets.message.more" : "widgets.message.actions");
  const reactLabel = translate("widgets.message.react");
  return (
    <div
      ref={toolbar}
      className="toolbar"
      role="toolbar"
      aria-label={translate("widgets.message.actions")}
      data-fit={fit}
      // Whoever is writing goes on there once they are done here: the toolbar leaves with the pointer.
      onMouseDown={(event) => event.preventDefault()}
    >
      {full && facts.handlers.onReact && (
        <IconButton
          icon={FaceSlightlySmilingPlus}
          label={reactLabel}
          title={reactLabel}
          onClick={({ currentTarget }) => onReact(currentTarget)}
        />
      )}
      {full &&
        replyEntries(facts).map(({ icon, label, run }) => (
          <IconButton key={label} icon={icon} label={translate(label)} title={translate(label)} onClick={run} />
        ))}
      {full && <i className="line" />}
      <IconButton
        icon={Ellipsis}
        label={moreLabel}
        title={moreLabel}
        aria-haspopup="dialog"
        aria-expanded={menuOpen}
        onClick={({ currentTarget }) => onMore(currentTarget, full ? "more" : "all")}
      />
    </div>
  );
}
