/*
 * Records the labelled moves of a list in up to two watches, one that starts with the list and one
 * that starts with a jump to a message. A watch ends when its time is over, when the user touches
 * the list or once it has reported. The checks for a stray move are made by the caller's calls to
 * leftLatest and checkJump.
 */
import { reportClientError } from "../../../app/errors/clientErrorReports.ts";
import { findRowElement, isInView, type ListElements, offsetOfRow } from "./rowElements.ts";

const OPENING_WATCH_MS = 10_000;
const JUMP_WATCH_MS = 120_000;
const LEFT_BOTTOM_PX = 300;
const MOVES_KEPT = 24;

interface Watch {
  since: number;
  lasts: number;
  moves: string[];
}

interface ScrollDiagnostics {
  logMove(label: string): void;
  /** Wherever the list goes from now on, the user may have sent it there. */
  touched(): void;
  /** The list was to stay at the latest row, and something has moved it. */
  leftLatest(gap: number): void;
  watchJump(eventId: string): void;
  checkJump(): void;
}

/** Reports a list that moves by itself, with its last moves: that happens on devices that we don't have at hand. */
export function watchForStrayMoves(list: ListElements, circumstances: () => object): ScrollDiagnostics {
  let opening: Watch | undefined = { since: performance.now(), lasts: OPENING_WATCH_MS, moves: [] };
  let jump: (Watch & { eventId: string }) | undefined;
  const measure = () => ({ top: Math.round(list.scroller.scrollTop), height: list.scroller.scrollHeight });
  const story = (watch: Watch) => ({ ...circumstances(), moves: watch.moves.join(" | ") });

  return {
    logMove(label) {
      for (const watch of [opening, jump]) {
        if (!watch || isOver(watch)) continue;
        const { top, height } = measure();
        // An entry reads like "120ms retry top=400/9000", and beyond 24 the oldest are dropped.
        watch.moves = [...watch.moves, `${age(watch)}ms ${label} top=${top}/${height}`].slice(-MOVES_KEPT);
      }
    },

    touched() {
      opening = jump = undefined;
    },

    leftLatest(gap) {
      // A gap of up to 300 px is tolerated and leaves the watch running.
      if (!opening || isOver(opening) || gap <= LEFT_BOTTOM_PX) return;
      const message = `Left the latest message ${age(opening)}ms after opening, untouched`;
      reportClientError("chat-left-bottom", message, { gap: Math.round(gap), ...story(opening) });
      // One report per opening: later calls find no watch.
      opening = undefined;
    },

    watchJump(eventId) {
      // A new jump replaces the one before, along with its moves.
      jump = { eventId, since: performance.now(), lasts: JUMP_WATCH_MS, moves: [] };
    },

    checkJump() {
      // A list without height shows no row at all, so nothing can be told from it.
      if (!jump || isOver(jump) || list.scroller.clientHeight === 0) return;
      const row = findRowElement(list.rows, jump.eventId);
      if (row && isInView(list.scroller, row)) return;
      const offset = offsetOfRow(list, jump.eventId);
      // A null offset means that the row is gone or draws nothing, and shown tells these two
      // apart.
      const place = { shown: row !== undefined, offset: offset === undefined ? null : Math.round(offset) };
      const details = { ...place, ...measure(), ...story(jump) };
      console.warn("[Timeline] The opened message left the screen", JSON.stringify(details));
      const message = `The opened message left the screen ${age(jump)}ms after opening it, untouched`;
      reportClientError("jump-target-left", message, details);
      jump = undefined;
    },
  };
}

/**
 * performance.now() doesn't jump when the device's clock is set, so an age can't turn negative.
 */
const age = (watch: Watch): number => Math.round(performance.now() - watch.since);
const isOver = (watch: Watch): boolean => age(watch) >= watch.lasts;
