import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium } from "@playwright/test";
import { build } from "vite";
import { buildSite } from "../deployment/front/buildSite.ts";
import { startFront } from "../deployment/front/startFront.ts";
import { startHomeserver } from "../deployment/homeserver/startHomeserver.ts";
import { findChromium } from "../e2e/harness/findChromium.ts";
import { copyBusyHomeserver } from "./busyAccount.ts";
import { RUNS } from "./byTurns.ts";
import { firstVisit } from "./firstVisit.ts";
import { keptSession } from "./keptSession.ts";
import { report } from "./report.ts";

/*
 * `npm run bench` compares the app with a bare page that only uses the Matrix SDK: same account, same homeserver, same
 * browser. Times of different machines or days say little; the ratios do.
 */
const LOOK = { viewport: { width: 1280, height: 800 }, locale: "en-GB" };
const BROWSER = { executablePath: findChromium(), args: ["--disable-background-networking", "--no-first-run"] };
const START_LIMIT_MS = 120_000;

const folder = await mkdtemp(join(tmpdir(), "wyndlark-bench-"));
const started: (() => Promise<unknown>)[] = [() => rm(folder, { recursive: true, force: true })];
try {
  await buildSite();
  const bareSite = join(folder, "bare");
  await build({ root: join(import.meta.dirname, "bare"), build: { outDir: bareSite }, logLevel: "error" });

  const dataFolder = join(folder, "homeserver");
  await copyBusyHomeserver(dataFolder);
  const homeserver = await startHomeserver({ dataFolder, publicOrigin: "http://localhost" });
  started.push(() => homeserver.stop());
  const app = await startFront({ homeserver });
  started.push(() => app.stop());
  const bare = await startFront({ homeserver, site: { folder: bareSite } });
  started.push(() => bare.stop());

  console.log("Measuring…");
  const browser = await chromium.launch(BROWSER);
  started.push(() => browser.close());
  const visit = await firstVisit(browser, LOOK, app, bare);

  const profile = join(folder, "profile");
  const context = await chromium.launchPersistentContext(profile, { ...BROWSER, ...LOOK, baseURL: app.origin });
  started.push(() => context.close());
  context.setDefaultTimeout(START_LIMIT_MS);
  const returns = await keptSession(context, app, bare);

  console.log(`
From the navigation on, the median of ${RUNS} runs by turns (least..most). The SDK alone is timed to the form that it
signs in with, and in an account with many rooms to its first sync with the server.
`);
  process.exitCode = report([visit, ...returns]) ? 0 : 1;
} finally {
  for (const stop of started.toReversed()) await stop();
}
