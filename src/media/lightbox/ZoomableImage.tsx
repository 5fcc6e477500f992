/*
 * Draws a picture that can be zoomed and dragged. The gestures object keeps the real zoom and
 * pushes each change into React state through draw, so the state here only mirrors it for the
 * style.
 */
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { listenForZoom } from "./listenForZoom.ts";
import { IMAGE_ZOOM_REST, zoomGestures } from "./zoom.ts";

interface ZoomableImageProps {
  src: string;
  alt: string;
  className?: string;
  testId?: string;
  /** True while the picture is zoomed or being pinched, false when it is back at rest. */
  onZoomingChange?(zooming: boolean): void;
}

export function ZoomableImage({ src, alt, className, testId, onZoomingChange }: ZoomableImageProps) {
  const surface = useRef<HTMLDivElement>(null);
  const image = useRef<HTMLImageElement>(null);
  const [{ scale, x, y }, setZoom] = useState(IMAGE_ZOOM_REST);
  // The listeners are set up once, so this lets them reach the latest callback without being
  // attached again.
  const report = useEffectEvent((zooming: boolean) => onZoomingChange?.(zooming));

  useEffect(() => {
    if (!surface.current) return undefined;
    // Offset sizes ignore the CSS transform, so they stay those of the picture at rest even while
    // it is enlarged.
    const size = () => ({ width: image.current?.offsetWidth ?? 0, height: image.current?.offsetHeight ?? 0 });
    return listenForZoom(surface.current, zoomGestures({ size, draw: setZoom, report: (zooming) => report(zooming) }));
  }, []);

  return (
    <div ref={surface} className="touch-none select-none" style={{ cursor: scale > 1 ? "grab" : "zoom-in" }}>
      <img
        ref={image}
        src={src}
        alt={alt}
        className={className}
        style={scale > 1 ? { transform: `translate(${x}px, ${y}px) scale(${scale})` } : undefined}
        draggable={false}
        data-testid={testId}
      />
    </div>
  );
}
