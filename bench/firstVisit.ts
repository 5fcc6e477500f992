import type { Browser, BrowserContextOptions } from "@playwright/test";
import type { Front } from "../deployment/front/startFront.ts";
import { byTurns } from "./byTurns.ts";
import { openPage } from "./openPage.ts";
import type { Figure } from "./report.ts";

/** Somebody comes for the first time, with nothing in the browser's cache, and gets a page to sign in on. */
export async function firstVisit(
  browser: Browser,
  look: BrowserContextOptions,
  app: Front,
  bare: Front,
): Promise<Figure> {
  const visit = async (address: string, selector: string) => {
    const context = await browser.newContext(look);
    const { startedAt, shownAt } = await openPage(context, address, [selector]);
    await context.close();
    return (shownAt[0] ?? Number.NaN) - startedAt;
  };
  const times = await byTurns(
    () => visit(app.origin, '[data-testid="login-page"]'),
    () => visit(bare.origin, "form"),
  );
  return { title: "First visit: the page to sign in on", ...times };
}
