/*
 * Shows a message with an icon in an alert box, which screen readers announce when it appears.
 */
import { CircleExclamationPoint, WifiOff } from "lucide-react";
import type { ReactNode } from "react";

interface AuthAlertProps {
  children: ReactNode;
  title?: string;
  icon?: "offline";
  testId?: string;
}

export function AuthAlert({ children, title, icon, testId }: AuthAlertProps) {
  // Leaving the icon out gives the exclamation mark.
  const Icon = icon === "offline" ? WifiOff : CircleExclamationPoint;
  return (
    <div role="alert" className="alert" data-testid={testId}>
      <Icon className="icon s16" aria-hidden />
      <p>
        {title && <b>{title}</b>}
        {children}
      </p>
    </div>
  );
}
