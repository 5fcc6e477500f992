import type { MouseEvent } from "react";

/** For a button beside the text area, which keeps the focus, and a phone its keyboard. */
export const leaveFocus = (event: MouseEvent) => event.preventDefault();
