/**
 * Turns raw pointers, taps and wanted scales into one bounded zoom for a picture. Every change of
 * zoom passes through a single function that applies the limits and draws, while the fingers that
 * are down live in a map by pointer id. The surface is told separately whether the picture needs
 * the moves for itself.
 */
const IMAGE_MAX_ZOOM = 4;
const IMAGE_DOUBLE_TAP_ZOOM = 2.5;
const DOUBLE_TAP_WINDOW_MS = 300;
const DRAG_PX = 2;

interface Point {
  x: number;
  y: number;
}

/** The offsets are those of the enlarged picture from its resting place. */
interface ZoomState extends Point {
  scale: number;
}

export const IMAGE_ZOOM_REST: ZoomState = { scale: 1, x: 0, y: 0 };

interface ZoomSurface {
  /** Of the picture at rest. */
  size(): { width: number; height: number };
  draw(zoom: ZoomState): void;
  /** True while the picture wants every move for itself. */
  report(zooming: boolean): void;
}

export interface ZoomGestures {
  down(pointer: number, at: Point): void;
  move(pointer: number, to: Point): void;
  /** With the time of the release; without, the system took the pointer. */
  end(pointer: number, releasedAt?: number): void;
  scale(): number;
  scaleTo(scale: number): void;
}

/**
 * Adding 0 turns a negative zero into a plain one, which a limit of 0 can otherwise produce.
 */
const within = (value: number, limit: number) => Math.min(limit, Math.max(-limit, value)) + 0;
const distance = (one: Point, other: Point) => Math.hypot(one.x - other.x, one.y - other.y);

/** Pinching, panning and double taps on one picture. */
export function zoomGestures(surface: ZoomSurface): ZoomGestures {
  const pointers = new Map<number, Point>();
  let zoom = IMAGE_ZOOM_REST;
  let moved = false;
  let lastTapAt = -Infinity;

  function change(wanted: ZoomState): void {
    // The scale is bounded first, because the room to move depends on it. At scale 1 that room is
    // 0, so the picture always returns to its place.
    const scale = Math.min(IMAGE_MAX_ZOOM, Math.max(1, wanted.scale));
    const { width, height } = surface.size();
    zoom = { scale, x: within(wanted.x, (width * (scale - 1)) / 2), y: within(wanted.y, (height * (scale - 1)) / 2) };
    surface.draw(zoom);
  }

  function tap(time: number): void {
    const isSecond = time - lastTapAt < DOUBLE_TAP_WINDOW_MS;
    // A completed pair is forgotten, so a third quick tap starts a new pair instead of undoing the
    // zoom.
    lastTapAt = isSecond ? -Infinity : time;
    if (isSecond) change({ ...IMAGE_ZOOM_REST, scale: zoom.scale > 1 ? 1 : IMAGE_DOUBLE_TAP_ZOOM });
  }

  return {
    down(pointer, at) {
      pointers.set(pointer, at);
      moved = false;
      if (pointers.size > 1 || zoom.scale > 1) surface.report(true);
    },
    move(pointer, to) {
      const from = pointers.get(pointer);
      // A pointer that never went down, such as a hovering mouse, is ignored.
      if (!from) return;
      pointers.set(pointer, to);
      const [dx, dy] = [to.x - from.x, to.y - from.y];
      if (Math.abs(dx) + Math.abs(dy) > DRAG_PX) moved = true;
      // The moved point was just stored as this same object, so comparing by identity leaves the
      // other fingers, even one at equal coordinates.
      const [other, third] = [...pointers.values()].filter((point) => point !== to);
      if (!other) change({ ...zoom, x: zoom.x + dx, y: zoom.y + dy });
      else if (!third && distance(from, other) > 0) {
        const scale = (zoom.scale * distance(to, other)) / distance(from, other);
        // One finger's move shifts the midpoint between two by half as much. With three or more
        // fingers nothing changes.
        change({ scale, x: zoom.x + dx / 2, y: zoom.y + dy / 2 });
      }
    },
    end(pointer, releasedAt) {
      if (!pointers.delete(pointer) || pointers.size > 0) return;
      if (releasedAt !== undefined && !moved) tap(releasedAt);
      // Comes after the tap, so that the report tells of the zoom the tap has just set.
      surface.report(zoom.scale > 1);
    },
    scale: () => zoom.scale,
    scaleTo(scale) {
      change({ ...zoom, scale });
      surface.report(zoom.scale > 1);
    },
  };
}
