import type { MouseEvent } from "react";

/** For a button that is pressed while writing: the text area keeps the focus, and a phone its keyboard. */
export const leaveFocus = (event: MouseEvent) => event.preventDefault();
