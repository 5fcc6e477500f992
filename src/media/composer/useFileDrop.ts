/*
 * Turns drag events into one flag and one callback. Entering and leaving move a counter, and the
 * zone counts as dragged over while it is above zero. Without a callback the handlers do nothing.
 */
import { type DOMAttributes, type DragEvent, useEffect, useState } from "react";

type DropHandlers = Pick<DOMAttributes<HTMLElement>, "onDragEnter" | "onDragOver" | "onDragLeave" | "onDrop">;

const dragHasFiles = ({ dataTransfer }: DragEvent) => dataTransfer.types.includes("Files");

/** Makes an element a place to drop files on, for as long as somebody takes them. */
export function useFileDrop(onFiles: ((files: File[]) => void) | undefined): {
  dragging: boolean;
  handlers: DropHandlers;
} {
  // Every element inside the zone reports its own entering and leaving.
  const [entered, setEntered] = useState(0);
  // Reset while rendering, so that a count left from before doesn't light the zone up when a
  // callback comes back.
  if (!onFiles && entered > 0) setEntered(0);

  useEffect(() => {
    const end = () => setEntered(0);
    addEventListener("dragend", end);
    return () => removeEventListener("dragend", end);
  }, []);

  const withFiles = (handle: (event: DragEvent) => void) => (event: DragEvent) => {
    if (!onFiles || !dragHasFiles(event)) return;
    // Without this on dragover, the browser would not allow the drop.
    event.preventDefault();
    handle(event);
  };

  return {
    dragging: entered > 0,
    handlers: {
      onDragEnter: withFiles(() => setEntered((count) => count + 1)),
      onDragOver: withFiles((event) => {
        event.dataTransfer.dropEffect = "copy";
      }),
      onDragLeave: withFiles(() => setEntered((count) => Math.max(0, count - 1))),
      onDrop: withFiles((event) => {
        event.stopPropagation();
        // A drop brings no dragleave, so the count would stay above zero.
        setEntered(0);
        const files = [...event.dataTransfer.files];
        if (files.length > 0) onFiles?.(files);
      }),
    },
  };
}
