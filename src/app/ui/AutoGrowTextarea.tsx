import { type ComponentProps, useEffect, useLayoutEffect, useRef } from "react";
import { classNames } from "./classNames.ts";

interface AutoGrowTextareaProps extends ComponentProps<"textarea"> {
  value: string;
}

/** As high as its text, up to 40 % of the window. */
export function AutoGrowTextarea({ className, ...rest }: AutoGrowTextareaProps) {
  const field = useRef<HTMLTextAreaElement>(null);
  useLayoutEffect(() => {
    if (field.current) fitToText(field.current);
  });
  useEffect(() => {
    const element = field.current;
    if (!element) return undefined;
    let width = element.offsetWidth;
    const sizes = new ResizeObserver(() => {
      if (element.offsetWidth === width) return;
      width = element.offsetWidth;
      fitToText(element);
    });
    sizes.observe(element);
    return () => sizes.disconnect();
  }, []);
  return <textarea ref={field} rows={1} className={classNames("text-box max-h-[40dvh]", className)} {...rest} />;
}

function fitToText(element: HTMLTextAreaElement): void {
  // Measured low, it still takes its place: a list that ends with it would scroll up, and hide what stands below it.
  element.style.marginBottom = element.style.height;
  element.style.height = "auto";
  const borders = element.offsetHeight - element.clientHeight;
  element.style.height = `${element.scrollHeight + borders}px`;
  element.style.marginBottom = "";
}
