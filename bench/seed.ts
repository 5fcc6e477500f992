import { createHash } from "node:crypto";
import { cp, readFile, rm, writeFile } from "node:fs/promises";
import { basename, join } from "node:path";
import { cacheFolder } from "../deployment/cacheFolder.ts";
import { freePort } from "../deployment/freePort.ts";
import { type Homeserver, startHomeserver } from "../deployment/homeserver/startHomeserver.ts";
import { oneAtATime } from "../deployment/oneAtATime.ts";

/** A large account or room, which takes minutes to make. */
export interface Seed {
  /** The file that says how; one seed to a file. */
  recipe: string;
  fill(homeserver: Homeserver): Promise<void>;
}

const MARK = "made-from";

export async function startHomeserverIn(dataFolder: string): Promise<Homeserver> {
  const settings = { quickPasswords: true, port: await freePort() };
  return await startHomeserver({ dataFolder, publicOrigin: "http://localhost", settings });
}

/**
 * Fills a folder with the data of a homeserver that has the seed. That is made once, and anew when its recipe has
 * changed; what a run does to its copy leaves the original alone.
 */
export async function copySeed(seed: Seed, dataFolder: string): Promise<void> {
  const name = basename(seed.recipe, ".ts");
  const kept = join(cacheFolder(), "bench", name);
  await oneAtATime(`${kept}.lock`, async () => {
    const recipe = createHash("sha256")
      .update(await readFile(seed.recipe))
      .digest("hex");
    const made = await readFile(join(kept, MARK), "utf8").catch(() => "");
    if (made !== recipe) {
      console.log(`Making ${name}, once; this may take a few minutes…`);
      await makeSeed(seed, kept);
      await writeFile(join(kept, MARK), recipe);
    }
    await cp(kept, dataFolder, { recursive: true });
  });
}

async function makeSeed(seed: Seed, folder: string): Promise<void> {
  await rm(folder, { recursive: true, force: true });
  const homeserver = await startHomeserverIn(folder);
  try {
    await seed.fill(homeserver);
  } finally {
    await homeserver.stop();
  }
}
