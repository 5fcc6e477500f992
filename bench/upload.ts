import { randomBytes } from "node:crypto";
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, type Page } from "@playwright/test";
import { makeAccount } from "../e2e/harness/accounts.ts";
import { openFirstDevice } from "../e2e/harness/person.ts";
import { makeRoomOf } from "../e2e/harness/room.ts";
import { byTurns } from "./byTurns.ts";
import type { Figure } from "./report.ts";
import { type Bench, setStage } from "./stage.ts";

const MEGABYTES = 20;
const UPLOAD_PATH = "/_matrix/media/v3/upload";
/** A very good line. Without any, the bare request is a copy within one machine, which no upload is. */
const MEGABITS_PER_SECOND = 100;
const LINE = { offline: false, latency: 10, uploadThroughput: MEGABITS_PER_SECOND * 125_000, downloadThroughput: -1 };

/** From the press of Send until the server has answered the upload, beside a request that only posts the same bytes. */
export async function upload(bench: Bench): Promise<Figure[]> {
  const { homeserver, newBrowser } = await setStage(bench);
  const ann = await openFirstDevice(newBrowser, await makeAccount(homeserver.url));
  const { page } = ann;
  const roomId = await makeRoomOf(homeserver.url, [ann], { name: "Harbour", encrypted: false });
  await page.getByTestId(`room-${roomId}`).click();
  const path = join(bench.folder, "survey.bin");
  await writeFile(path, randomBytes(MEGABYTES * 1e6));
  await (await page.context().newCDPSession(page)).send("Network.emulateNetworkConditions", LINE);

  async function sendInApp(): Promise<number> {
    await page.locator("form.composer input[type=file]").setInputFiles(path);
    await page.getByTestId("waiting-attachment").waitFor();
    // As for the bare request, the clock starts once the file is read: nobody presses Send a few milliseconds after picking.
    await page.waitForTimeout(500);
    const time = await timeUpload(page);
    await expect(page.getByTestId("file-survey.bin").last()).toHaveAttribute("data-file-state", "ready");
    // The app goes on to keep the file; that is not to slow the other down.
    await page.waitForTimeout(500);
    return time;
  }
  const times = await byTurns(sendInApp, () => timeUpload(page, ann.accessToken));
  return [{ title: `an upload of ${MEGABYTES} MB at ${MEGABITS_PER_SECOND} Mbit/s`, ...times, bound: 1.1 }];
}

/** With a token it makes the bare request, else it presses Send. */
function timeUpload(page: Page, bareToken?: string): Promise<number> {
  return page.evaluate(
    async ({ token, size, address }) => {
      const body = token && new Blob([new Uint8Array(size)]);
      // The browser first takes the bytes over from the page.
      if (body) await body.slice(-1).arrayBuffer();
      const answered = new Promise<PerformanceResourceTiming>((resolve) => {
        new PerformanceObserver((list, observer) => {
          const entry = list.getEntries().find(({ name }) => name.includes(address));
          if (!(entry instanceof PerformanceResourceTiming)) return;
          observer.disconnect();
          resolve(entry);
        }).observe({ type: "resource" });
      });
      const start = performance.now();
      if (body)
        await (await fetch(address, { method: "POST", headers: { Authorization: `Bearer ${token}` }, body })).json();
      else document.querySelector<HTMLElement>('[data-testid="button-send"]')?.click();
      const { responseStatus, responseEnd } = await answered;
      if (responseStatus !== 200) throw new Error(`The upload was answered with ${responseStatus}`);
      return responseEnd - start;
    },
    { token: bareToken, size: MEGABYTES * 1e6, address: UPLOAD_PATH },
  );
}
