import { createHmac, randomBytes } from "node:crypto";
import { readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";

/** Gives the secret of each purpose. They all come from one, drawn at the data folder's first start and kept there. */
export async function homeserverSecrets(dataFolder: string): Promise<(purpose: string) => Buffer> {
  const file = join(dataFolder, "secret");
  let seed = await readFile(file, "utf8").catch(() => "");
  if (!seed) {
    seed = randomBytes(32).toString("hex");
    await writeFile(file, seed, { mode: 0o600 });
  }
  return (purpose) => createHmac("sha256", seed).update(purpose).digest();
}
