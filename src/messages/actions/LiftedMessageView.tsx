/*
 * Shows a copy of a message bubble in a layer of its own, with the given actions below it. The
 * bubble is measured once and cloned into the holder, then `placeLiftedMessage` works out the
 * layout from that box, the layer and the height of the actions. Until the first layout is there
 * the whole stays hidden. A click on the layer closes it, while clicks among the actions stop
 * before they reach it.
 */
import { type ReactNode, useLayoutEffect, useRef, useState } from "react";
import { classNames } from "../../app/ui/classNames.ts";
import { type Lift, placeLiftedMessage } from "./placement.ts";

interface LiftedMessageViewProps extends Pick<Lift, "own" | "shrink" | "wide"> {
  source: HTMLElement;
  /** Those of the bubble's row, which give the copy its colours and corners. */
  rowClasses: string;
  onClose: () => void;
  children: ReactNode;
}

/** A still copy of a message above the blurred screen, with its actions under it. */
export function LiftedMessageView({
  source,
  rowClasses,
  own,
  shrink,
  wide,
  onClose,
  children,
}: LiftedMessageViewProps) {
  const layer = useRef<HTMLDivElement>(null);
  const holder = useRef<HTMLDivElement>(null);
  const actions = useRef<HTMLDivElement>(null);
  // Measured on the first render only, so later layouts still start from where the bubble stood at
  // that moment.
  const [box] = useState(() => source.getBoundingClientRect());
  const [layout, setLayout] = useState<ReturnType<typeof placeLiftedMessage>>();

  useLayoutEffect(() => {
    // The holder has no React children, so a node appended by hand doesn't clash with rendering.
    // The cleanup must remove it, or another run of the effect would leave two copies.
    const copy = stillCopyOf(source);
    holder.current?.append(copy);
    return () => copy.remove();
  }, [source]);

  useLayoutEffect(() => {
    // `actions` is the inner element, not the wrapper that gets `maxHeight`. Measuring the wrapper
    // would feed the limit back into its own calculation.
    const [screen, menu] = [layer.current, actions.current];
    if (!screen || !menu) return undefined;
    const place = () =>
      setLayout(
        placeLiftedMessage({
          source: box,
          screen: measure(screen),
          actionsHeight: menu.offsetHeight,
          own,
          shrink,
          wide,
        }),
      );
    place();
    const sizes = new ResizeObserver(place);
    sizes.observe(menu);
    sizes.observe(screen);
    // A keyboard on the screen can shrink the visual viewport without resizing the layer, which
    // the observer would miss.
    visualViewport?.addEventListener("resize", place);
    return () => {
      sizes.disconnect();
      visualViewport?.removeEventListener("resize", place);
    };
  }, [box, own, shrink, wide]);

  // A picture 544 px high with a preview of 272 px gets a scale of 0.5: the frame takes half the
  // width, while the copy is laid out at full width and then scaled, so its lines break as in the
  // original.
  const scale = layout?.scale ?? 1;
  return (
    <div ref={layer} className="lift-layer" onClick={onClose}>
      <div
        className={classNames("lifted", own && "from-right")}
        style={layout ? { top: layout.top, [own ? "right" : "left"]: layout.inset } : { visibility: "hidden" }}
      >
        <div
          className={classNames("lift-preview", layout?.fades && "fades")}
          style={{ width: box.width * scale, height: layout?.previewHeight }}
          aria-hidden
          inert
        >
          <div ref={holder} className={rowClasses} style={{ width: box.width, scale }} />
        </div>
        <div
          className="lift-actions"
          style={{ maxHeight: layout?.controlsHeight }}
          onClick={(click) => click.stopPropagation()}
        >
          <div ref={actions}>{children}</div>
        </div>
      </div>
    </div>
  );
}

/** Nothing in the copy may pass for the original. */
function stillCopyOf(source: HTMLElement): HTMLElement {
  const copy = document.importNode(source, true);
  // `querySelectorAll` leaves out the root, so the copy itself is added to the list.
  for (const element of [copy, ...copy.querySelectorAll("*")]) {
    for (const name of ["id", "data-testid", "tabindex", "autoplay"]) element.removeAttribute(name);
  }
  return copy;
}

/**
 * The visual viewport gives the part of the screen that can be seen; where the browser has none,
 * the window's height serves instead. The paddings come from the layer's computed style, in
 * pixels.
 */
function measure(layer: HTMLElement): Lift["screen"] {
  const { paddingTop, paddingBottom } = getComputedStyle(layer);
  return {
    top: visualViewport?.offsetTop ?? 0,
    width: innerWidth,
    height: visualViewport?.height ?? innerHeight,
    paddingTop: parseFloat(paddingTop),
    paddingBottom: parseFloat(paddingBottom),
  };
}
