import type { ReactNode } from "react";

interface AlertTextProps {
  /**
   * Below a list of people or chats, and in sight wherever in it one is. Above them it would push another row under the press
   * that tries again.
   */
  belowList?: boolean;
  children?: ReactNode;
}

/** An error inside a form. */
export function AlertText({ belowList = false, children }: AlertTextProps) {
  return (
    <p role="alert" className={belowList ? "alert sticky bottom-3 mt-3" : "alert"}>
      {children}
    </p>
  );
}
