import type { MouseEvent, PointerEvent } from "react";
import type { RequestCardView } from "../../../model/cards/waitingCards.ts";

/** Where the last press on a card began, and what the card asked then. */
let pressed: { button: Element | null; asked: string } | undefined;

/**
 * Cards come, go and change while a finger is down, and the browser clicks on whatever lies there when it lifts. That
 * would answer what nobody has read: a press counts only for the button and the question that it began on.
 */
export function guardPresses({ card, request }: RequestCardView) {
  const place = ({ target }: { target: EventTarget }) => ({
    button: target instanceof Element ? target.closest("button") : null,
    asked: JSON.stringify([card.eventId, request]),
  });
  return {
    onPointerDownCapture(event: PointerEvent): void {
      pressed = place(event);
    },
    onClickCapture(event: MouseEvent): void {
      const began = pressed;
      pressed = undefined;
      // Keys and screen readers click without a press.
      if (event.detail === 0 || event.buttons !== 0) return;
      const { button, asked } = place(event);
      if (began?.button === button && began.asked === asked) return;
      event.preventDefault();
      event.stopPropagation();
    },
  };
}
