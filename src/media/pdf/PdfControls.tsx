/*
 * A small bar with the page count, two zoom buttons and one that fits the width. The parent owns
 * the zoom and whether the bar is shown; kept here are mouse hover, keyboard focus and the time of
 * the last tap. While neither hover nor focus holds the bar, a timer asks the parent to hide it,
 * and a new shownAt starts that timer afresh.
 */
import { Minus, Plus } from "lucide-react";
import { type ComponentProps, useEffect, useEffectEvent, useRef, useState } from "react";
import { translate } from "../../text/translate.ts";
import { stepsAround } from "./pdfZoom.ts";

const PDF_CONTROLS_HIDE_MS = 3000;
const CLICK_AFTER_TAP_MS = 700;

interface PdfControlsProps {
  /** When they were last asked for; nothing while they are hidden. */
  shownAt: number | undefined;
  page: number;
  pageCount: number;
  zoom: number;
  fitting: boolean;
  /** Null fits the width. */
  onZoom(target: number | null): void;
  onHide(): void;
}

export function PdfControls({ shownAt, page, pageCount, zoom, fitting, onZoom, onHide }: PdfControlsProps) {
  const [hovered, setHovered] = useState(false);
  const [focused, setFocused] = useState(false);
  // The parent passes a new function on each render. As a dependency it would restart the timer
  // every time the page number changes.
  const hide = useEffectEvent(onHide);
  useEffect(() => {
    if (shownAt === undefined || hovered || focused) return undefined;
    const timer = setTimeout(() => hide(), PDF_CONTROLS_HIDE_MS);
    return () => clearTimeout(timer);
  }, [shownAt, hovered, focused]);

  // A tap that stops a scroll brings no click, so a finger acts when it lifts.
  const tappedAt = useRef(-Infinity);
  // Undefined leads nowhere and disables the button, while null is a real target, the width. The
  // checks therefore compare with undefined and don't test for a falsy value.
  const leadsTo = (target: number | null | undefined): ComponentProps<"button"> => ({
    type: "button",
    disabled: target === undefined,
    onPointerUp({ pointerType, timeStamp }) {
      if (pointerType === "mouse" || target === undefined) return;
      tappedAt.current = timeStamp;
      onZoom(target);
    },
    // A tap's pointerup is followed by a click. Without the gap one tap would zoom twice, from 1
    // to 1.1 and on to 1.25. Keyboard and mouse come through here alone, and the start value of
    // -Infinity lets their first click pass.
    onClick({ timeStamp }) {
      if (target !== undefined && timeStamp - tappedAt.current > CLICK_AFTER_TAP_MS) onZoom(target);
    },
  });

  const { smaller, larger } = stepsAround(zoom);
  const percent = Math.round(zoom * 100);
  const shown = shownAt !== undefined;
  return (
    <div
      className="pdf-controls"
      inert={!shown}
      onPointerEnter={({ pointerType }) => setHovered(pointerType === "mouse")}
      onPointerLeave={() => setHovered(false)}
      onFocus={({ target }) => setFocused(target.matches(":focus-visible"))}
      onBlur={() => setFocused(false)}
      data-shown={shown ? "" : undefined}
      data-testid="pdf-controls"
    >
      <span data-testid="pdf-page-count">
        {page} / {pageCount}
      </span>
      <button {...leadsTo(smaller)} {...named(translate("widgets.pdf.smaller"))} data-testid="button-pdf-zoom-out">
        <Minus className="icon s16" aria-hidden />
      </button>
      <button
        {...leadsTo(fitting ? undefined : null)}
        className="percent"
        aria-label={translate(fitting ? "widgets.pdf.fitsLabel" : "widgets.pdf.fitLabel", { percent })}
        title={translate(fitting ? "widgets.pdf.fits" : "widgets.pdf.fit")}
        data-testid="button-pdf-zoom-fit"
      >
        {percent}%
      </button>
      <button {...leadsTo(larger)} {...named(translate("widgets.pdf.larger"))} data-testid="button-pdf-zoom-in">
        <Plus className="icon s16" aria-hidden />
      </button>
    </div>
  );
}

const named = (name: string) => ({ "aria-label": name, title: name });
