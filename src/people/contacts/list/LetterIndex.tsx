/*
 * Turns a press, a drag or a click on the letters into jumps to sections. Pointer events are
 * followed on the strip as a whole, and `jumpTo` picks the section for whichever letter was
 * reached.
 */
import { type PointerEvent, useRef } from "react";
import { translate } from "../../../text/translate.ts";
import { CONTACT_INDEX_LETTERS, letterToJumpTo } from "../contactOrder.ts";

interface LetterIndexProps {
  /** Those that have a section. */
  letters: readonly string[];
  onJump(letter: string): void;
}

/** The alphabet along the edge of a phone's list. */
export function LetterIndex({ letters, onJump }: LetterIndexProps) {
  // The letter last reached by the pointer; a ref, since changing it needs no render.
  const pointed = useRef("");

  function jumpTo(letter: string): void {
    const target = letterToJumpTo(letter, letters);
    if (target) onJump(target);
  }
  function follow({ clientX, clientY }: PointerEvent): void {
    // The captured pointer reports to the strip and not to the button beneath it, so the letter is
    // found by position.
    const letter = document.elementFromPoint(clientX, clientY)?.getAttribute("data-letter");
    // Moving about within one letter jumps only once.
    if (!letter || letter === pointed.current) return;
    pointed.current = letter;
    jumpTo(letter);
  }
  function press(event: PointerEvent): void {
    event.currentTarget.setPointerCapture(event.pointerId);
    // Forgets the previous press, so that pressing the same letter again jumps again.
    pointed.current = "";
    follow(event);
  }

  return (
    <div
      className="letter-index"
      role="group"
      aria-label={translate("contacts.letterIndex.label")}
      onPointerDown={press}
      onPointerMove={(event) => event.buttons > 0 && follow(event)}
    >
      {CONTACT_INDEX_LETTERS.map((letter) => (
        <button
          key={letter}
          type="button"
          tabIndex={letters.includes(letter) ? 0 : -1}
          aria-label={translate("contacts.letterIndex.jumpTo", { letter })}
          data-letter={letter}
          onClick={() => jumpTo(letter)}
        >
          {letter}
        </button>
      ))}
    </div>
  );
}
