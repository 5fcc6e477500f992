import type { Page } from "@playwright/test";

declare global {
  interface Window {
    paintedAfter: Promise<number>;
  }
}

/** The milliseconds from the user's click or key press to the end of the first frame in which a row with this text is in view. */
export async function untilPainted(page: Page, text: string, act: () => Promise<void>): Promise<number> {
  await page.evaluate(watchForRow, text);
  await act();
  return await page.evaluate(() => window.paintedAfter);
}

function watchForRow(text: string): void {
  const isInView = () => {
    const rows = [...document.querySelectorAll('[data-testid="timeline-scroll"] .timeline-row')].slice(-3);
    const box = rows.find((row) => row.textContent.includes(text))?.getBoundingClientRect();
    return box !== undefined && box.bottom > 0 && box.top < innerHeight;
  };
  if (isInView()) throw new Error(`"${text}" is there already.`);
  window.paintedAfter = new Promise((resolve, reject) => {
    const acted = new AbortController();
    function onInput({ timeStamp }: Event): void {
      acted.abort();
      const look = () => {
        if (performance.now() - timeStamp > 60_000) reject(new Error(`"${text}" never came.`));
        // A task that is asked for in a frame runs when the frame is drawn.
        else if (isInView())
          void scheduler.postTask(() => resolve(performance.now() - timeStamp), { priority: "user-blocking" });
        else requestAnimationFrame(look);
      };
      requestAnimationFrame(look);
    }
    for (const type of ["click", "keydown"]) addEventListener(type, onInput, { capture: true, signal: acted.signal });
  });
}
