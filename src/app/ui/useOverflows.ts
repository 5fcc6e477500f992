import { type RefObject, useLayoutEffect, useState } from "react";

/** Whether a box shows only a part of what is in it. Once it is opened, what it was before holds. */
export function useOverflows(box: RefObject<HTMLElement | null>, open: boolean): boolean {
  const [overflows, setOverflows] = useState(false);

  // The observer tells the first size as well, and every one that an edit or a new width brings.
  useLayoutEffect(() => {
    const element = box.current;
    if (!element || open) return undefined;
    const measure = () => setOverflows(element.scrollHeight > element.clientHeight + 1);
    measure();
    const sizes = new ResizeObserver(measure);
    for (const each of [element, ...element.children]) sizes.observe(each);
    return () => sizes.disconnect();
  }, [box, open]);

  return overflows;
}
