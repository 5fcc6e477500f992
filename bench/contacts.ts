/*
 * Signs in an account with very many contacts and measures the contacts page: opening it,
 * redrawing it when one comes online, typing in its search and getting results. The stage's log of
 * requests is shared throughout: its length tells when the app has gone quiet, and a part of it
 * tells what opening the list asked for. The four measurements use one page, one after another,
 * and each relies on where the last one left it. The times up to a painted frame are taken inside
 * the browser, starting from the event itself.
 */
import type { Page } from "@playwright/test";
import { callHomeserver } from "../deployment/homeserver/callHomeserver.ts";
import { addDevice } from "../e2e/harness/accounts.ts";
import { signIn } from "../e2e/harness/signIn.ts";
import { countRedrawn } from "./countRedrawn.ts";
import { workClock } from "./frameWork.ts";
import { CONTACT_COUNT, manyContacts, SOCIABLE_ACCOUNT } from "./manyContacts.ts";
import type { Figure } from "./report.ts";
import { type Bench, setStage, type Stage } from "./stage.ts";

const RUNS = 7;
/**
 * Taken off every search time. It has to equal the pause the app itself makes after a key, or the
 * figure shifts by the difference.
 */
const TYPING_PAUSE_MS = 300;
const FIRST_SYNC_MS = 600_000;
/** Longer than the app waits, after a start, before it looks for the team chat. */
const QUIET_MS = 7000;
const FIELD = '[data-testid="contacts-sidebar"] input';
const ROW = '[data-testid="contact-list"] a';
const RESULT = '[data-testid="contact-results"] a';

/** Somebody with very many contacts opens them, searches them, and sees one come online. */
export async function contacts(bench: Bench): Promise<Figure[]> {
  const { page, stage } = await signInWithManyContacts(bench);
  // Once a day the agents directory is asked about each of them, a few at a time.
  await page.getByTestId("icon-nav-contacts").click();
  await untilQuiet(page, stage);
  // The entries run in this order: opening ends on the contacts page, presence needs its rows, and
  // the last two need its search field.
  const figures = [
    ...(await opening(page, stage)),
    await presence(page, stage),
    await typing(page),
    await results(page, stage),
  ];
  return figures.map((figure) => ({ ...figure, title: `${CONTACT_COUNT} contacts: ${figure.title}` }));
}

export async function signInWithManyContacts(bench: Bench): Promise<{ page: Page; stage: Stage }> {
  const stage = await setStage(bench, manyContacts);
  const page = await (await stage.newBrowser()).newPage();
  await signIn(page, SOCIABLE_ACCOUNT);
  await page.locator('[data-testid="chat-list"][aria-busy="false"]').waitFor({ timeout: FIRST_SYNC_MS });
  await untilQuiet(page, stage);
  return { page, stage };
}

/** A new device has keys to fetch and previews to fill in. */
async function untilQuiet(page: Page, { app }: Stage): Promise<void> {
  // Ends once a whole pause has brought no request. With 40 requests at first, then 55, then still
  // 55, it waits twice. Starting at -1, which no length equals, makes sure of at least one pause.
  for (let seen = -1; seen !== app.requests.length; await page.waitForTimeout(QUIET_MS)) seen = app.requests.length;
}

async function opening(page: Page, { app }: Stage): Promise<Figure[]> {
  const times: number[] = [];
  // Everything asked before this point belongs to the start, and the slice below leaves it out.
  const before = app.requests.length;
  for (let run = 0; run < RUNS; run++) {
    await page.getByTestId("icon-nav-chats").click();
    await page.getByTestId("chat-list").waitFor();
    times.push(await timeToPaint(page, "click", ROW, () => page.getByTestId("icon-nav-contacts").click()));
  }
  // The chat list, shown in between, looks after the user's agents.
  const others = /\/sync\?|\/thumbnail\/|\/agents\/v1\/mine/;
  const requests = app.requests.slice(before).filter(({ path }) => !others.test(path));
  return [
    { title: "from the tab to the painted list", app: times, unit: "ms", bound: 150 },
    { title: "asked of the server for it", app: [requests.length], unit: "requests", bound: 0 },
  ];
}

async function presence(page: Page, { homeserver }: Stage): Promise<Figure> {
  const row = page.locator(ROW).first();
  // The row's test id carries the user id, so the status can be set in the name of the very
  // contact whose row is watched.
  const userId = String(await row.getAttribute("data-testid")).replace("contact-", "");
  // This has to come before the status changes, since it compares with what the rows were drawn
  // with at this moment.
  const redrawn = await countRedrawn(page, ROW);
  const path = `/_matrix/client/v3/presence/${userId}/status`;
  await callHomeserver(homeserver, path, { method: "PUT", as: userId, body: { presence: "online" } });
  await row.locator('[data-online="true"]').waitFor();
  // Other rows may be drawn a little after the one that changed, and they are what the figure is
  // about.
  await page.waitForTimeout(500);
  const count = await redrawn();
  // The row that came online must have been drawn. A count of 0 means that the counting doesn't
  // work, and it would otherwise pass the bound of 1.
  if (count === 0) throw new Error("The drawing of the one row went unnoticed");
  return { title: "drawn again when one comes online", app: [count], unit: "rows", bound: 1 };
}

/** In the time that the page's thread really works, up to the painted letter. */
async function typing(page: Page): Promise<Figure> {
  const worked = await workClock(page);
  const times: number[] = [];
  await page.focus(FIELD);
  // One character at a time, spaces included, which gives 19 values.
  for (const key of "hana-107 and others") {
    const before = await worked();
    await page.keyboard.type(key);
    // A timeout set in an animation frame runs after that frame is done, so the drawing of the
    // letter is counted too.
    await page.evaluate(() => new Promise((painted) => requestAnimationFrame(() => setTimeout(painted))));
    times.push((await worked()) - before);
  }
  return { title: "work for a key in the search", app: times, unit: "ms", bound: 8 };
}

async function results(page: Page, { homeserver }: Stage): Promise<Figure> {
  // Only the token is used, for the bare requests. The blank fields just complete the account.
  const { accessToken } = await addDevice(homeserver.url, {
    ...SOCIABLE_ACCOUNT,
    userId: "",
    accessToken: "",
    deviceId: "",
  });
  const later: number[] = [];
  // From a letter that nearly everybody has to one name.
  for (const term of ["a", "o", "ben", "cleo", "mia", "noah-1", "tom-18"]) {
    // Any match ends the clock, so results of the term before must not be there still. Emptying
    // the field ahead of it also keeps this input event from starting it.
    await page.fill(FIELD, "");
    const shown = await timeToPaint(page, "input", RESULT, () => page.fill(FIELD, term));
    // Shown after 420 ms, less the pause of 300 and a bare request of 80, leaves 40. The bare
    // request starts only when the results are up, so the two don't compete.
    later.push(shown - TYPING_PAUSE_MS - (await page.evaluate(askDirectory, { term, accessToken })));
  }
  return { title: "results later than the pause and the bare request", app: later, unit: "ms", bound: 50 };
}

/**
 * Runs inside the page and can reach nothing of this module, so the term and the token are handed
 * in. Reading the body is part of the time.
 */
async function askDirectory({ term, accessToken }: { term: string; accessToken: string }): Promise<number> {
  const start = performance.now();
  const response = await fetch("/_matrix/client/v3/user_directory/search", {
    method: "POST",
    headers: { Authorization: `Bearer ${accessToken}` },
    body: JSON.stringify({ search_term: term, limit: 20 }),
  });
  // A refusal comes back quickly and would be taken off as if it were a real search.
  if (!response.ok) throw new Error(`The directory answered ${response.status}`);
  await response.json();
  return performance.now() - start;
}

/** From the event that `act` causes to the end of the first frame with a match. */
async function timeToPaint(page: Page, type: string, selector: string, act: () => Promise<void>): Promise<number> {
  const clock = await page.evaluateHandle(
    (wanted) => ({
      time: new Promise<number>((resolve) => {
        const look = (start: number) => {
          // The timeout lets the frame with the match end first. An event's timeStamp and
          // performance.now() count from the same start, so they can be subtracted.
          if (document.querySelector(wanted.selector)) setTimeout(() => resolve(performance.now() - start));
          else requestAnimationFrame(() => look(start));
        };
        const begin = ({ timeStamp }: Event) => requestAnimationFrame(() => look(timeStamp));
        // Capturing on the window hears the event ahead of handlers further down, and `once` keeps
        // a second one from starting another clock.
        addEventListener(wanted.type, begin, { capture: true, once: true });
      }),
    }),
    { type, selector },
  );
  await act();
  return await clock.evaluate(({ time }) => time);
}
