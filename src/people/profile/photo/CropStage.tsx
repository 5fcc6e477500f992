/*
 * Draws the photo so that the framed square is exactly as wide as the circle, and turns drags,
 * pinches and the wheel into changes of the framing. It keeps only the circle's diameter and the
 * pressed pointers; the framing belongs to the parent, which limits each change and passes the
 * result back down.
 */
import { type PointerEvent, useEffect, useEffectEvent, useRef, useState } from "react";
import { type AvatarFraming, framedSquare } from "./framing.ts";

const CIRCLE_SHARE = 0.86;
const WHEEL_PX = 500;

interface CropStageProps {
  image: HTMLImageElement;
  framing: AvatarFraming;
  reframe(change: (now: AvatarFraming) => Partial<AvatarFraming>): void;
}

/** The photo under the circle: one pointer moves it, two or the wheel scale it. */
export function CropStage({ image, framing, reframe }: CropStageProps) {
  // State instead of a ref, so that the effect below runs once the element is there.
  const [stage, setStage] = useState<HTMLElement | null>(null);
  const [diameter, setDiameter] = useState(0);
  const pointers = useRef(new Map<number, { x: number; y: number }>());
  // Screen pixels per photo pixel. A photo of 800 by 400 at zoom 2 has a framed side of 200; under
  // a circle of 300 the scale is 1.5 and the photo is drawn 1200 wide.
  const scale = diameter / framedSquare(framing, image).side;
  const width = image.width * scale;
  const height = image.height * scale;

  const zoomBy = (factor: number) => reframe(({ zoom }) => ({ zoom: zoom * factor }));
  const onWheel = useEffectEvent((event: WheelEvent) => {
    // A pinch on a touchpad would scale the whole page.
    event.preventDefault();
    // The exponential makes opposite turns cancel out: a `deltaY` of 100 scales by about 0.82, one
    // of -100 by about 1.22.
    zoomBy(Math.exp(-event.deltaY / WHEEL_PX));
  });
  useEffect(() => {
    if (!stage) return undefined;
    // The observer also reports once when it starts, which gives the first diameter. A stage of
    // 800 by 600 gets a circle of 516.
    const sizes = new ResizeObserver(() =>
      setDiameter(Math.round(CIRCLE_SHARE * Math.min(stage.clientWidth, stage.clientHeight))),
    );
    const turn = (event: WheelEvent) => onWheel(event);
    sizes.observe(stage);
    // React registers its own wheel listeners as passive, where `preventDefault` has no effect, so
    // this one is added by hand.
    stage.addEventListener("wheel", turn, { passive: false });
    return () => {
      sizes.disconnect();
      stage.removeEventListener("wheel", turn);
    };
  }, [stage]);

  function press({ pointerId, clientX: x, clientY: y, currentTarget }: PointerEvent): void {
    // With the capture, moves keep arriving when the pointer leaves the stage. Its loss, which
    // also follows a normal release, is what removes the pointer from the map.
    currentTarget.setPointerCapture(pointerId);
    pointers.current.set(pointerId, { x, y });
  }
  function move({ pointerId, clientX: x, clientY: y }: PointerEvent): void {
    const before = pointers.current.get(pointerId);
    // Skips a mouse that only hovers, and a stage not yet measured, where the sums below would
    // divide by zero.
    if (!before || diameter === 0) return;
    pointers.current.set(pointerId, { x, y });
    const other = [...pointers.current].find(([id]) => id !== pointerId)?.[1];
    if (!other) {
      // The centre moves against the drag: 120 pixels to the right on a photo drawn 1200 wide
      // lower `cx` by 0.1.
      reframe(({ cx, cy }) => ({ cx: cx - (x - before.x) / width, cy: cy - (y - before.y) / height }));
      return;
    }
    // The zoom changes by the ratio of the distances between the two pointers: from 100 to 110
    // pixels is a factor of 1.1.
    const distance = Math.hypot(before.x - other.x, before.y - other.y);
    if (distance > 0) zoomBy(Math.hypot(x - other.x, y - other.y) / distance);
  }

  return (
    <div
      className="crop-stage"
      ref={setStage}
      onPointerDown={press}
      onPointerMove={move}
      onLostPointerCapture={({ pointerId }) => pointers.current.delete(pointerId)}
      data-testid="avatar-crop-stage"
    >
      <img
        src={image.src}
        alt=""
        className="bg-[#ffffff]"
        style={{ width, height, translate: `${-framing.cx * width}px ${-framing.cy * height}px` }}
      />
      <span className="circle" style={{ width: diameter, height: diameter }} />
    </div>
  );
}
