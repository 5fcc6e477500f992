import type { Page } from "@playwright/test";

/** Presses a button in the moment in which it comes up, as somebody does who means what stood there before. */
export function pressAsItComesUp(page: Page, testId: string): Promise<void> {
  return page.evaluate(
    (testId) =>
      new Promise<void>((resolve) => {
        const watch = new MutationObserver(() => {
          const button = document.querySelector<HTMLElement>(`[data-testid="${testId}"]`);
          if (!button) return;
          watch.disconnect();
          button.click();
          resolve();
        });
        watch.observe(document.body, { childList: true, subtree: true });
      }),
    testId,
  );
}
