import type { Page } from "@playwright/test";
import { userIdOf } from "../deployment/homeserver/synapseConfig.ts";
import { expectChats, signIn } from "../e2e/harness/signIn.ts";
import { backupCodeKeys } from "../src/security/code/backupCodeNames.ts";
import { LONG_CHAT, READER } from "./longChat.ts";
import type { Stage } from "./stage.ts";

export const LIST = '[data-testid="timeline-scroll"]';
export const ROW = `${LIST} .timeline-row`;
const PAGING = /\/messages\?/;

/** The reader on a first device, at the end of the long chat. */
export async function openLongChat({ newBrowser }: Stage): Promise<{ page: Page; roomId: string }> {
  const context = await newBrowser();
  const page = context.pages()[0] ?? (await context.newPage());
  const { offerSnoozed } = backupCodeKeys(userIdOf(READER.username));
  await page.addLocatorHandler(page.getByTestId("tour-welcome"), () => page.getByTestId("button-tour-skip").click());
  await page.addInitScript((key) => localStorage.setItem(key, String(Date.now() + 3600_000)), offerSnoozed);
  await signIn(page, READER);
  await expectChats(page);
  await page.getByTestId("chat-list").getByText(LONG_CHAT).click();
  await page.locator(ROW).first().waitFor();
  return { page, roomId: decodeURIComponent(new URL(page.url()).pathname.replace("/chats/", "")) };
}

/** Scrolls up until so many rows are drawn, and stays there. */
export async function loadRows(page: Page, count: number): Promise<void> {
  // In pages of the app's own size the way there takes minutes, and it is not what is measured.
  await page.route(PAGING, (route) =>
    route.continue({
      url: route
        .request()
        .url()
        .replace(/\blimit=\d+/, "limit=400"),
    }),
  );
  await page.locator(LIST).hover({ position: { x: 8, y: 200 } });
  for (const end = Date.now() + 300_000; (await page.locator(ROW).count()) < count; await page.waitForTimeout(50)) {
    if (Date.now() > end) throw new Error(`The chat never came to ${count} rows.`);
    await page.mouse.wheel(0, -100_000);
  }
  await page.unroute(PAGING);
}
