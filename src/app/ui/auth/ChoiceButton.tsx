import { ChevronRight, type LucideIcon } from "lucide-react";
import type { ComponentProps } from "react";

interface ChoiceButtonProps extends Omit<ComponentProps<"button">, "title"> {
  icon: LucideIcon;
  title: string;
  hint: string;
}

/** One of a few ways to go on, with a line on what it takes. */
export function ChoiceButton({ icon: Icon, title, hint, ...button }: ChoiceButtonProps) {
  return (
    <button type="button" {...button} className="choice">
      <span className="tile">
        <Icon className="icon" aria-hidden />
      </span>
      <span>
        {title}
        <small>{hint}</small>
      </span>
      <ChevronRight className="icon s16" aria-hidden />
    </button>
  );
}
