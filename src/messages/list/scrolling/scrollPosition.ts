import { captureScrollPlace, type ListElements, offsetOfRow, type ScrollPlace } from "./rowElements.ts";

const NEAR_LATEST_PX = 100;

interface Reports {
  onStickChange(sticks: boolean): void;
  onMove(label: string): void;
}

/**
 * Keeps the view still while the content changes: at the latest row if it sticks to that, else at the rows that it
 * showed last. The browser's own anchoring is off, since Safari has none and the others give up at the very top.
 */
export class ScrollPosition {
  readonly #list: ListElements;
  readonly #reports: Reports;
  #sticks = true;
  #anchor: ScrollPlace | undefined;
  /** Until then the anchor wins even near the latest row: pictures that are still to come may push it up. */
  #heldUntil = 0;
  /** What the view was moved by, not by us, since the anchor was taken and since the last scroll event. */
  #drift = 0;
  #moved = 0;
  #known = { top: 0, viewHeight: 0, contentHeight: 0 };

  constructor(list: ListElements, reports: Reports) {
    this.#list = list;
    this.#reports = reports;
  }

  /** The view keeps to the latest row. */
  get follows(): boolean {
    return this.#sticks && performance.now() >= this.#heldUntil;
  }

  get anchor(): ScrollPlace | undefined {
    return this.#anchor;
  }

  /** The pixels of content under the view. */
  get below(): number {
    const { scrollHeight, scrollTop, clientHeight } = this.#list.scroller;
    return scrollHeight - scrollTop - clientHeight;
  }

  get isNearLatest(): boolean {
    return this.below < NEAR_LATEST_PX;
  }

  /** Neither the content nor the view has changed its size since the list last looked. */
  get isMeasured(): boolean {
    const { clientHeight, scrollHeight } = this.#list.scroller;
    return clientHeight === this.#known.viewHeight && scrollHeight === this.#known.contentHeight;
  }

  /** There is too little above the anchor for it to stand where it should. */
  get isStarved(): boolean {
    if (!this.#anchor || this.follows || this.#list.scroller.scrollTop > 1) return false;
    return (offsetOfRow(this.#list, this.#anchor.id) ?? Infinity) < this.#anchor.offset - this.#drift - 1;
  }

  /** A place among the latest rows is not held against a new message. */
  rowAppended(): void {
    if (this.#sticks) this.#heldUntil = 0;
  }

  /** Brings the view to a place and holds it there. */
  hold(place: ScrollPlace, milliseconds: number): void {
    this.#noticeMovement();
    this.#anchor = place;
    this.#drift = this.#moved = 0;
    this.#heldUntil = performance.now() + milliseconds;
    this.#sticks = false;
    this.keep();
  }

  /** Makes up for whatever changed in the content or in the size of the view. */
  keep(): void {
    if (this.#list.scroller.clientHeight === 0) {
      this.#known.viewHeight = 0;
      return;
    }
    this.#noticeMovement();
    if (this.follows) {
      if (this.below >= 1) this.#list.scroller.scrollTop = this.#list.scroller.scrollHeight;
      this.#moved = 0;
    } else {
      this.#pin();
      if (performance.now() < this.#heldUntil || this.below < 1) this.#stick(this.isNearLatest);
    }
    this.#remember();
  }

  /** At a scroll event: by how much the view was moved, downwards if positive. The list's own moves don't count. */
  takeMovement(): number {
    const { clientHeight } = this.#list.scroller;
    // The event comes before the observers hear of a new size.
    if (clientHeight !== this.#known.viewHeight || (!this.isMeasured && !this.follows)) this.keep();
    this.#noticeMovement();
    const moved = this.#moved;
    this.#moved = 0;
    return moved;
  }

  /** What the view shows now is what it shall keep. */
  stayHere(): void {
    this.#anchor = captureScrollPlace(this.#list);
    this.#drift = this.#heldUntil = 0;
    this.#stick(this.isNearLatest);
    this.#remember();
  }

  #pin(): void {
    for (const { id, offset } of this.#anchor ? [this.#anchor, ...this.#anchor.others] : []) {
      const measured = offsetOfRow(this.#list, id);
      if (measured !== undefined) return this.#correct(measured - offset + this.#drift, "pin ");
    }
    // None of its rows is left. What is new has most likely come above them.
    this.#correct(Math.max(0, this.#list.scroller.scrollHeight - this.#known.contentHeight), "restore +");
    this.#anchor = captureScrollPlace(this.#list);
    this.#drift = 0;
  }

  #correct(pixels: number, label: string): void {
    if (Math.abs(pixels) < 1) return;
    const { scroller } = this.#list;
    const top = scroller.scrollTop;
    this.#reports.onMove(label + Math.round(pixels));
    if (top < 0) {
      // Pulled past its top, an iPhone's list springs back whatever we set, unless it can't scroll for a moment.
      scroller.style.overflowY = "hidden";
      requestAnimationFrame(() => {
        scroller.style.overflowY = "";
        requestAnimationFrame(() => requestAnimationFrame(() => this.keep()));
      });
    }
    scroller.scrollTop = top + pixels;
  }

  #noticeMovement(): void {
    const { scrollTop, clientHeight } = this.#list.scroller;
    const moved = scrollTop - this.#known.top;
    const contentShrank = moved < 0 && this.below < 1;
    if (!contentShrank && clientHeight === this.#known.viewHeight) {
      this.#drift += moved;
      this.#moved += moved;
    }
    this.#known.top = scrollTop;
  }

  #remember(): void {
    const { scrollTop, clientHeight, scrollHeight } = this.#list.scroller;
    this.#known = { top: scrollTop, viewHeight: clientHeight, contentHeight: scrollHeight };
  }

  #stick(sticks: boolean): void {
    this.#sticks = sticks;
    this.#reports.onStickChange(sticks);
  }
}
