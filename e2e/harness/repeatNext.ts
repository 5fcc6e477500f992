import type { Page, Route } from "@playwright/test";

/** Sends the next such request twice, as browsers do when the connection breaks before an answer. */
export const repeatNext = (page: Page, address: string) => page.route(address, sendTwice, { times: 1 });

async function sendTwice(route: Route): Promise<void> {
  await route.fetch();
  await route.continue();
}
