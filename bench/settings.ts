import { signInWithManyContacts } from "./contacts.ts";
import { CONTACT_COUNT } from "./manyContacts.ts";
import type { Figure } from "./report.ts";
import type { Bench } from "./stage.ts";
import { timeFromClick } from "./timeFromClick.ts";

const RUNS = 7;
/** On the page that the settings open on. */
const FIRST_SWITCH = '[role="dialog"] [role="switch"]';
const SETTLE_MS = 500;

/** Somebody with very many contacts opens the settings. The first run also loads the page that they open on. */
export async function settings(bench: Bench): Promise<Figure[]> {
  const { page } = await signInWithManyContacts(bench);
  const times: number[] = [];
  for (let run = 0; run < RUNS; run++) {
    const { clicked, painted } = await timeFromClick(page.getByTestId("icon-nav-settings"), FIRST_SWITCH);
    times.push(painted - clicked);
    await page.getByTestId("button-close-settings-dialog").click();
    await page.waitForTimeout(SETTLE_MS);
  }
  return [{ title: `${CONTACT_COUNT} contacts: the settings open`, app: times, unit: "ms", bound: 100 }];
}
