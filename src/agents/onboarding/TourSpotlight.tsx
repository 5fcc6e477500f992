import { type ReactNode, useEffect, useId, useState } from "react";
import { createPortal } from "react-dom";
import { TOUR_MARK } from "./foreignDialogs.ts";
import { placeSpotlight } from "./placeSpotlight.ts";
import { SPOTLIGHT_HIDDEN, useTourTarget } from "./useTourTarget.ts";

interface TourSpotlightProps {
  /** Selectors; the first that leads to something on the page counts. */
  target: readonly string[];
  text: ReactNode;
  /** Below the text. */
  children: ReactNode;
  testId: string;
  /** Shows nothing while its target isn't there. */
  needsTarget?: boolean;
  preferAbove?: boolean;
}

/** Darkens the page but for one element, which can still be pressed, and says something about it. */
export function TourSpotlight({
  target,
  text,
  children,
  testId,
  needsTarget = false,
  preferAbove = false,
}: TourSpotlightProps) {
  const place = useTourTarget(target);
  const screen = useScreenSize();
  const textId = useId();

  if (place === SPOTLIGHT_HIDDEN || (needsTarget && !place)) return null;
  const { frame, bubble, arrowLeft } = placeSpotlight(place, screen, preferAbove);
  return createPortal(
    <div className="spotlight" data-testid={testId} {...TOUR_MARK}>
      {frame ? <i className="lit" style={frame} /> : <i className="unlit" />}
      <div
        className="tour-words"
        style={bubble}
        role="dialog"
        aria-labelledby={textId}
        aria-live="polite"
        data-above={"bottom" in bubble}
      >
        <p id={textId}>{text}</p>
        {children}
        {arrowLeft !== undefined && <i className="arrow" style={{ left: arrowLeft }} />}
      </div>
    </div>,
    document.body,
  );
}

function useScreenSize(): { width: number; height: number } {
  const [size, setSize] = useState(screenSize);
  useEffect(() => {
    const measure = () => setSize(screenSize());
    window.addEventListener("resize", measure);
    return () => window.removeEventListener("resize", measure);
  }, []);
  return size;
}

const screenSize = () => ({ width: window.innerWidth, height: window.innerHeight });
