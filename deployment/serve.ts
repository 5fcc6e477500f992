import { resolve } from "node:path";
import { buildSite } from "./front/buildSite.ts";
import { startDeployment } from "./startDeployment.ts";

/*
 * Runs a local deployment until Ctrl-C:  node deployment/serve.ts [--dev] [--mail]
 *   --dev   serves the sources, with changes shown as they are saved
 *   --mail  lets people sign up and reset their password by e-mail; the links appear here
 * Its accounts and messages stay in `.data/`; remove that folder to begin anew.
 */
const DATA_FOLDER = resolve(import.meta.dirname, "../.data");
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
  const deployment = await startDeployment({
    dataFolder: DATA_FOLDER,
    port: USUAL_PORT,
    site,
    providers: true,
    settings: { linkPreviews: true },
    keepsRecord: false,
    mail: process.argv.includes("--mail"),
    onMail: ({ to, subject, links }) => console.log(`Mail to ${to.join(", ")}: ${subject}\n  ${links.join("\n  ")}\n`),
  });

  let stopping = false;
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) {
    process.on(signal, async () => {
      if (stopping) return;
      stopping = true;
      await deployment.stop();
      process.exit(0);
    });
  }
  const { origin, front, keptPort } = deployment;
  console.log(
    front.port === keptPort
      ? `
  Wyndlark runs at ${origin}

  Open it in a browser and choose "Create an account". Ctrl-C ends it; the next start finds your account again.
`
      : `
  Another program has port ${keptPort}, so Wyndlark runs at ${origin} for this once.

  Your browser keeps you signed in at http://localhost:${keptPort} only. To go on there, end that program, then press
  Ctrl-C here and start again.
`,
  );
}
