/*
 * Measures how a files tab with very many pictures comes back once they are all loaded: the time
 * until the last one is painted, the page's own work until then, and how many pictures were
 * fetched from far below the window. It first loads older files until the last picture is in the
 * grid, then goes out of the tab and in again for each run. The traced run stands apart from the
 * timed ones. The requests are read at the end and cover the whole session.
 */
import { userIdOf } from "../deployment/homeserver/synapseConfig.ts";
import { openFilesTab } from "../e2e/files/steps.ts";
import { addDevice } from "../e2e/harness/accounts.ts";
import { openFirstDevice } from "../e2e/harness/person.ts";
import { frameWork } from "./frameWork.ts";
import { ALBUM, COLLECTOR, manyPictures, PICTURE_COUNT } from "./manyPictures.ts";
import { type Figure, mostlyDrawn } from "./report.ts";
import { type Bench, setStage } from "./stage.ts";
import { timeFromClick } from "./timeFromClick.ts";

const RUNS = 5;
const SETTLE_MS = 1000;
/**
 * Matches nothing until the grid holds all the pictures, so it serves both as the end of the
 * loading and as the end of each timed run.
 */
const LAST_PICTURE = `.squares > :nth-child(${PICTURE_COUNT})`;

export async function filesTab(bench: Bench): Promise<Figure[]> {
  const { homeserver, app, newBrowser } = await setStage(bench, manyPictures);
  const known = { ...COLLECTOR, userId: userIdOf(COLLECTOR.username), accessToken: "", deviceId: "" };
  const { page } = await openFirstDevice(newBrowser, await addDevice(homeserver.url, known));
  await page.getByTestId("button-tour-skip").click();
  await page
    .getByTestId(/^room-!/)
    .getByText(ALBUM)
    .click();

  await openFilesTab(page);
  const older = page.getByRole("button", { name: "Load older files and media" });
  const last = page.locator(LAST_PICTURE);
  // Each round presses the button if it is there and looks again 100 ms later, so a button that is
  // missing for a moment does no harm.
  while ((await last.count()) === 0) {
    // No real click: that would scroll down to the button.
    await older.evaluateAll((buttons: HTMLElement[]) => buttons[0]?.click());
    await page.waitForTimeout(100);
  }

  // Not by its role: looking that up is work for the page too.
  const mediaRow = page.locator(".settings-row:has(.recent-media)");
  // Goes back to the chat and opens its settings, where the row that leads to the tab is. The rest
  // at the end keeps this out of the next measurement.
  async function leaveTab(): Promise<void> {
    await page.getByRole("button", { name: "Back to conversation" }).click();
    await page.getByTestId("button-toggle-settings").click();
    await page.waitForTimeout(SETTLE_MS);
  }

  const times: number[] = [];
  for (let run = 0; run < RUNS; run++) {
    await leaveTab();
    const { clicked, painted } = await timeFromClick(mediaRow, LAST_PICTURE);
    times.push(painted - clicked);
    await page.waitForTimeout(SETTLE_MS);
  }

  // Apart from the timed runs, which a trace would slow down. A busy machine adds nothing to this one.
  await leaveTab();
  const frames = await frameWork(page, async () => void (await timeFromClick(mediaRow, LAST_PICTURE)));
  // Frames of 30, 50 and 20 ms add up to 100.
  const work = frames.reduce((sum, frame) => sum + frame);

  const farIds = await page
    .locator(".squares > *")
    .evaluateAll((squares) =>
      squares
        .filter((square) => square.getBoundingClientRect().top > 3 * innerHeight)
        .map((square) => square.textContent.replace("Open ", "")),
    );
  // Takes the last part of each download path as the id. Requests for anything else give an empty
  // list and drop out.
  const fetchedIds = app.requests.flatMap(({ path }) => /\/media\/download\/.*\/(\w+)/.exec(path)?.[1] ?? []);
  // With nothing fetched, the count of needless ones would be 0 and pass its bound without showing
  // anything.
  if (fetchedIds.length === 0) throw new Error("The files tab fetched no picture at all");
  const needless = fetchedIds.filter((id) => farIds.includes(id)).length;
  return mostlyDrawn([
    { title: "Files tab with 500 pictures: painted", app: times, unit: "ms", bound: 200 },
    { title: "Files tab: the page's own work until then", app: [work], unit: "ms", bound: 200 },
    { title: "Files tab: pictures fetched from beyond two screens", app: [needless], unit: "requests", bound: 0 },
  ]);
}
