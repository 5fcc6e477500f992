import { chromium } from "@playwright/test";
import { byTurns } from "./byTurns.ts";
import { openPage } from "./openPage.ts";
import type { Figure } from "./report.ts";
import { type Bench, BROWSER, LOOK, setStage } from "./stage.ts";

/** Somebody comes for the first time, with nothing in the browser's cache, and gets a page to sign in on. */
export async function firstVisit(bench: Bench): Promise<Figure[]> {
  const { app, bare } = await setStage(bench);
  await using browser = await chromium.launch(BROWSER);
  const visit = async (address: string, selector: string) => {
    const context = await browser.newContext(LOOK);
    const { startedAt, shownAt } = await openPage(context, address, [selector]);
    await context.close();
    return (shownAt[0] ?? Number.NaN) - startedAt;
  };
  const times = await byTurns(
    () => visit(app.origin, '[data-testid="login-page"]'),
    () => visit(bare.origin, "form"),
  );
  return [{ title: "First visit: the page to sign in on", ...times, bound: 1.25 }];
}
