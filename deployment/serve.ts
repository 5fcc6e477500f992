import { readFile, writeFile } from "node:fs/promises";
import { join, resolve } from "node:path";
import { buildSite } from "./front/buildSite.ts";
import { startDeployment } from "./startDeployment.ts";

/*
 * Runs a local deployment until Ctrl-C:  node deployment/serve.ts [--dev] [--mail]
 *   --dev   serves the sources, with changes shown as they are saved
 *   --mail  lets people sign up and reset their password by e-mail; the links appear here
 * Its accounts and messages stay in `.data/`; remove that folder to begin anew.
 */
const DATA_FOLDER = resolve(import.meta.dirname, "../.data");
const PORT_FILE = join(DATA_FOLDER, "port");
const USUAL_PORT = 8008;

try {
  await serve();
} catch (error) {
  console.error(`\n${error instanceof Error ? error.message : error}`);
  process.exit(1);
}

async function serve(): Promise<void> {
  const dev = process.argv.includes("--dev");
  const site = dev ? "dev" : { folder: await buildSite() };
  // A browser keeps sessions by address, so a port once chosen is asked for again.
  const lastPort = Number(await readFile(PORT_FILE, "utf8").catch(() => ""));
  const deployment = await startDeployment({
    dataFolder: DATA_FOLDER,
    port: lastPort || USUAL_PORT,
    site,
    providers: true,
    settings: { linkPreviews: true },
    logRequests: false,
    mail: process.argv.includes("--mail"),
    onMail: ({ to, subject, links }) => console.log(`Mail to ${to.join(", ")}: ${subject}\n  ${links.join("\n  ")}\n`),
  });
  await writeFile(PORT_FILE, String(deployment.front.port));

  let stopping = false;
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) {
    process.on(signal, async () => {
      if (stopping) return;
      stopping = true;
      await deployment.stop();
      process.exit(0);
    });
  }
  console.log(`
  Wyndlark runs at ${deployment.origin}

  Open it in a browser and choose "Create an account". Ctrl-C ends it; the next start finds your account again.
`);
}
