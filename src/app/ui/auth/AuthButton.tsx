import { LoaderCircle } from "lucide-react";
import type { ComponentProps } from "react";

interface AuthButtonProps extends ComponentProps<"button"> {
  tone?: "primary" | "secondary";
  /** Its work is under way: the button shows it and can't be pressed again. */
  busy?: boolean;
}

export function AuthButton({ tone = "primary", busy = false, disabled = false, children, ...button }: AuthButtonProps) {
  return (
    <button type="button" {...button} disabled={disabled || busy} className={`wide-button ${tone}`}>
      {busy && <LoaderCircle className="icon s16 spin" aria-hidden />}
      {children}
    </button>
  );
}
