import { type DOMAttributes, type SyntheticEvent, useEffect, useRef } from "react";
import { parseChatLink } from "../../app/links/links.ts";
import { swallowNextClick } from "../../app/ui/swallowNextClick.ts";
import { isOutsideTarget } from "./isOutsideTarget.ts";

const LONG_PRESS_MS = 550;
const MOVE_TOLERANCE_PX = 10;

interface Press {
  /** Until the press has moved away or opened the menu. */
  start?: { x: number; y: number; time: number };
  timer?: number;
  touching?: boolean;
  fired?: boolean;
}

/** The handlers of a row whose menu opens by a long touch or a right click. */
export function useLongPress(openMenu: () => void): DOMAttributes<HTMLElement> {
  const press = useRef<Press>({});
  useEffect(() => () => clearTimeout(press.current.timer), []);

  function giveUp(): void {
    clearTimeout(press.current.timer);
    press.current.start = undefined;
  }

  function fire(): void {
    giveUp();
    press.current.fired = press.current.touching;
    openMenu();
  }

  return {
    onPointerDown(event) {
      giveUp();
      press.current = {};
      if (event.pointerType !== "touch" || hasOwnMenu(event, "input, video, audio", true)) return;
      const start = { x: event.clientX, y: event.clientY, time: Date.now() };
      press.current = { start, touching: true, timer: window.setTimeout(fire, LONG_PRESS_MS) };
    },
    onPointerMove({ clientX, clientY }) {
      const { start } = press.current;
      if (start && Math.max(Math.abs(clientX - start.x), Math.abs(clientY - start.y)) > MOVE_TOLERANCE_PX) giveUp();
    },
    onPointerUp() {
      const { start } = press.current;
      // On a busy page the release can come before the timer has had its turn.
      if (start && Date.now() - start.time >= LONG_PRESS_MS) fire();
      giveUp();
      if (press.current.fired) swallowNextClick();
      press.current = {};
    },
    onPointerCancel() {
      giveUp();
      press.current = {};
    },
    onContextMenu(event) {
      if (hasOwnMenu(event, "input, textarea", press.current.touching)) return;
      event.preventDefault();
      fire();
    },
  };
}

/**
 * Links keep the browser's menu, except the name on a file's card. For a finger the names of people and chats are text, too:
 * many messages hold little else, and the browser has nothing to offer for them.
 */
function hasOwnMenu(event: SyntheticEvent, controls: string, touching = false): boolean {
  const { target } = event;
  if (isOutsideTarget(event) || !(target instanceof Element)) return true;
  if (target.closest(controls)) return true;
  const link = target.closest("a");
  if (!link || target.closest("[data-file-state]")) return false;
  return !(touching && parseChatLink(link.href));
}
