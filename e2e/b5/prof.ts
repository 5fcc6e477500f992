/*
 * Measures how long the sign-in sheet takes to appear for a busy account, using a temporary copy
 * of the seeded homeserver and a fresh browser profile. Each run arms observers in the page, asks
 * for a sign-in, waits for the sheet, prints timings counted from the arrival of the sync response
 * that carried the request, and denies it. The observers must be armed before the request is sent,
 * and the sheet must be gone before the next run. The script takes the site folder, the number of
 * runs and an optional path for a CPU profile, and ends with the medians.
 */
import { mkdtempDisposable, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { SERVER_NAME } from "../../deployment/homeserver/synapseConfig.ts";
import { startFront } from "../../deployment/front/startFront.ts";
import { chromium } from "@playwright/test";
import { BROWSER, LOOK } from "../../bench/stage.ts";
import { copySeed, startHomeserverIn } from "../../bench/seed.ts";
import { BUSY_ACCOUNT, busyAccount } from "../../bench/busyAccount.ts";
import { signInBusyAccount } from "../../bench/keptSession.ts";
import { addDevice, callApi } from "../harness/accounts.ts";
import { askToSignIn } from "../harness/agentSignin.ts";
import { makeAgent } from "../harness/directory.ts";
import { roomPath } from "../harness/room.ts";

const site = process.argv[2]!;
const runs = Number(process.argv[3] ?? 8);
const profile = process.argv[4];
const SHEET = '[data-testid="allow-computer-sheet"]';
// Removed when the module's scope ends, which is after the finally block has closed the browser
// and servers that keep files in it.
await using folder = await mkdtempDisposable(join(tmpdir(), "b5-prof-"));
await copySeed(busyAccount, join(folder.path, "hs"));
const homeserver = await startHomeserverIn(join(folder.path, "hs"));
const app = await startFront({ homeserver, site: { folder: site } });
const context = await chromium.launchPersistentContext(join(folder.path, "profile"), { ...BROWSER, ...LOOK, baseURL: app.origin });
context.setDefaultTimeout(180_000);
try {
  const userId = `@${BUSY_ACCOUNT.username}:${SERVER_NAME}`;
  // Signs in a further device for the account to get a token, with which the script can act as the
  // agents' owner outside the browser.
  const owner = await addDevice(homeserver.url, { ...BUSY_ACCOUNT, userId, accessToken: "", deviceId: "" });
  const agents: any[] = [];
  for (const name of ["Scout", "Wren", "Finch", "Heron"]) {
    const agent = await makeAgent(app.origin, owner, name);
    await callApi(homeserver.url, `${roomPath(agent.roomId)}/join`, { token: owner.accessToken });
    agents.push(agent);
  }
  // Init scripts run before a page's own code, so this must be added before signing in for the app
  // to use the wrapped fetch. The body is read from a clone because it can be read only once. The
  // time is stamped after the whole body has arrived and before the app gets the response, so
  // download time is left out of the results and the app's own parsing is counted.
  await context.addInitScript(() => {
    const { fetch } = window;
    window.fetch = async (...request) => {
      const response = await fetch(...request);
      if (response.url.includes("/sync?")) {
        const text = await response.clone().text();
        if (text.includes("signin_request")) { (window as any).requestCameAt = performance.now(); (window as any).syncSize = text.length; }
      }
      return response;
    };
  });
  const page = await signInBusyAccount(context);
  const cdp = await context.newCDPSession(page);
  // With threadTicks the durations count CPU time of the thread rather than time on the clock. The
  // protocol reports seconds, hence the factor of 1000 for milliseconds.
  await cdp.send("Performance.enable", { timeDomain: "threadTicks" });
  const metrics = async () => Object.fromEntries((await cdp.send("Performance.getMetrics")).metrics.map((m: any) => [m.name, m.value * 1000]));
  const all: any[] = [];
  for (let run = 0; run < runs; run++) {
    await sleep(3000);
    // The promise is stored on window and not returned, so evaluate comes back at once and the
    // request can be sent while the page is already watching.
    await page.evaluate((selector) => {
      const w = window as any;
      w.longs = [];
      // One observer serves all runs. Its callback looks up w.longs at each call, so resetting the
      // array is enough to start a new run's list.
      w.po ??= new PerformanceObserver((l) => { for (const e of l.getEntries()) w.longs.push([e.startTime, e.duration]); });
      w.po.disconnect(); w.po.observe({ type: "longtask" });
      w.shown = new Promise((resolve) => {
        let inDom = 0;
        // Zero means not seen yet, so only the first sighting is kept.
        const mo = new MutationObserver(() => { if (!inDom && document.querySelector(selector)) { inDom = performance.now(); mo.disconnect(); } });
        mo.observe(document.body, { childList: true, subtree: true });
        let frames = 0;
        const look = () => { frames++;
          // Frame is the first animation frame that finds the sheet. A timeout set inside that
          // frame normally runs after it has been rendered, so painted approximates when the sheet
          // was on screen. Posted shows how soon an urgent task gets its turn.
          if (document.querySelector(selector)) { const frame = performance.now(); let posted = 0; void (window as any).scheduler.postTask(() => { posted = performance.now(); }, { priority: "user-blocking" }); setTimeout(() => resolve({ inDom, frame, posted, painted: performance.now() }), 0); }
          else requestAnimationFrame(look);
        };
        requestAnimationFrame(look);
      });
    }, SHEET);
    // Only the last run is profiled, because sampling every 100 microseconds slows the page. Its
    // figures still count towards the medians.
    if (profile && run === runs - 1) { await cdp.send("Profiler.enable"); await cdp.send("Profiler.setSamplingInterval", { interval: 100 }); await cdp.send("Profiler.start"); }
    const before = await metrics();
    // The agents take turns: with eight runs, runs 0 and 4 both ask for Scout.
    await askToSignIn(app.origin, agents[run % 4].userId, "Desk");
    const t = await page.evaluate(async () => { const w = window as any; const s = await w.shown; return { ...s, came: w.requestCameAt, size: w.syncSize, longs: w.longs }; });
    if (profile && run === runs - 1) {
      // The page's clock is read just before the profiler stops, so page times in t can be lined
      // up with the end of the profile.
      const now = await page.evaluate(() => performance.now());
      const { profile: p } = await cdp.send("Profiler.stop");
      await writeFile(profile, JSON.stringify({ p, t, now }));
    }
    const after = await metrics();
    const cpu = Object.fromEntries(["TaskDuration", "ScriptDuration", "LayoutDuration", "RecalcStyleDuration"].map((k) => [k, Math.round(after[k] - before[k])]));
    // Times are relative to the arrival of the request. A long task that starts at 1200 and lasts
    // 80, with arrival at 1150, prints as 50+80; a negative start means it was already running.
    const r = { ...cpu,  inDom: Math.round(t.inDom - t.came), frame: Math.round(t.frame - t.came), posted: Math.round(t.posted - t.came), painted: Math.round(t.painted - t.came), size: t.size, longs: t.longs.map(([s, d]: number[]) => `${Math.round(s! - t.came)}+${d}`) };
    all.push(r); console.log(JSON.stringify(r));
    await page.locator(SHEET).getByRole("button", { name: "Deny" }).click();
    // An old sheet still in the page would be found at once by the next run's observers.
    await page.locator(SHEET).waitFor({ state: "hidden" });
  }
  // Takes the upper middle of an even count: with eight runs it is index 4, the fifth smallest.
  // Sorting a copy leaves the runs in order.
  const med = (k: string) => all.map((r) => r[k]).toSorted((a, b) => a - b)[Math.floor(all.length / 2)];
  console.log("MEDIAN", { inDom: med("inDom"), frame: med("frame"), posted: med("posted"), painted: med("painted"), task: med("TaskDuration"), script: med("ScriptDuration"), style: med("RecalcStyleDuration"), layout: med("LayoutDuration") });
} finally {
  // The browser goes first and the homeserver last, so nothing is stopped while something that
  // depends on it is still running.
  await context.close(); await app.stop(); await homeserver.stop();
}
