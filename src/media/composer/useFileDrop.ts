import { type DOMAttributes, type DragEvent as ReactDragEvent, useEffect, useState } from "react";

type DropHandlers = Pick<DOMAttributes<HTMLElement>, "onDragEnter" | "onDragOver" | "onDragLeave" | "onDrop">;

const dragHasFiles = ({ dataTransfer }: DragEvent | ReactDragEvent) => Boolean(dataTransfer?.types.includes("Files"));

/** Makes an element a place to drop files on, for as long as somebody takes them. */
export function useFileDrop(onFiles: ((files: File[]) => void) | undefined): {
  dragging: boolean;
  handlers: DropHandlers;
} {
  // Every element inside the zone reports its own entering and leaving.
  const [entered, setEntered] = useState(0);
  if (!onFiles && entered > 0) setEntered(0);

  useEffect(() => {
    const mounted = new AbortController();
    const { signal } = mounted;
    // The browser would open a file that is dropped beside the zone, in place of the app.
    const keepPage = (event: DragEvent) => dragHasFiles(event) && event.preventDefault();
    addEventListener("dragover", keepPage, { signal });
    addEventListener("drop", keepPage, { signal });
    addEventListener("dragend", () => setEntered(0), { signal });
    return () => mounted.abort();
  }, []);

  const withFiles = (handle: (event: ReactDragEvent) => void) => (event: ReactDragEvent) => {
    if (!onFiles || !dragHasFiles(event)) return;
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
        setEntered(0);
        const files = [...event.dataTransfer.files];
        if (files.length > 0) onFiles?.(files);
      }),
    },
  };
}
