import { mkdtemp } from "node:fs/promises";
import { join } from "node:path";
import { type BrowserContext, type BrowserContextOptions, chromium } from "@playwright/test";
import { type Front, startFront } from "../deployment/front/startFront.ts";
import type { HomeserverAccess } from "../deployment/homeserver/callHomeserver.ts";
import { findChromium } from "../e2e/harness/findChromium.ts";
import { copySeed, type Seed, startHomeserverIn } from "./seed.ts";

/** What a figure is given. Whatever it starts is stopped before the next figure begins. */
export interface Bench {
  /** A folder of this run, with the builds `app` and `bare` in it. */
  folder: string;
  started: AsyncDisposableStack;
}

export interface Stage {
  homeserver: HomeserverAccess;
  app: Front;
  /** Serves the page that only uses the SDK. */
  bare: Front;
  /** A browser with nothing stored in it yet, which keeps its data on disk as a person's does. */
  newBrowser(options?: BrowserContextOptions): Promise<BrowserContext>;
}

export const LOOK = { viewport: { width: 1280, height: 800 }, locale: "en-GB" };
export const BROWSER = { executablePath: findChromium(), args: ["--disable-background-networking", "--no-first-run"] };
const WAIT_LIMIT_MS = 120_000;

/** A homeserver, empty or with a copy of the seed, and the two pages before it. */
export async function setStage({ folder, started }: Bench, seed?: Seed): Promise<Stage> {
  const dataFolder = await mkdtemp(join(folder, "homeserver-"));
  if (seed) await copySeed(seed, dataFolder);
  const homeserver = started.adopt(await startHomeserverIn(dataFolder), (one) => one.stop());
  const serve = async (site: string) =>
    started.adopt(await startFront({ homeserver, site: { folder: join(folder, site) } }), (one) => one.stop());
  const app = await serve("app");
  return {
    homeserver,
    app,
    bare: await serve("bare"),
    async newBrowser(options) {
      const profile = await mkdtemp(join(folder, "profile-"));
      const settings = { ...BROWSER, ...LOOK, baseURL: app.origin, ...options };
      const context = started.use(await chromium.launchPersistentContext(profile, settings));
      context.setDefaultTimeout(WAIT_LIMIT_MS);
      return context;
    },
  };
}
