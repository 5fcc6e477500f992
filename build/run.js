// Runs one of the project's scripts: `node build/run.js deployment/serve.ts`. Plain JavaScript for whatever Node the
// machine has: it installs what is missing and hands over to the Node that the project brings along.
import { spawn, spawnSync } from "node:child_process";
import { readFileSync } from "node:fs";
import { delimiter, dirname, join } from "node:path";
import { fileURLToPath } from "node:url";

const repository = dirname(dirname(fileURLToPath(import.meta.url)));
const commands = join(repository, "node_modules", ".bin");

if (!isInstalled()) {
  console.log("Installing what the app needs…");
  // Its warnings are about this machine's Node, which only runs the installation.
  const command = ["ci", "--no-audit", "--no-fund", "--loglevel=error"];
  const installation = spawnSync("npm", command, { cwd: repository, stdio: "inherit" });
  if (installation.status !== 0) {
    const { error } = installation;
    console.error(error ? `npm can't be run: ${error.message}` : "\nThe installation failed; the lines above say why.");
    if (Number.parseInt(process.versions.node) < 20) {
      console.error(`Perhaps Node.js is too old: it's ${process.version} here, and should be 20 or later.`);
    }
    process.exit(1);
  }
}

const [script = "", ...args] = process.argv.slice(2);
const running = spawn(join(commands, "node"), [join(repository, script), ...args], {
  cwd: repository,
  stdio: "inherit",
  env: { ...process.env, PATH: commands + delimiter + process.env.PATH },
});
running.on("exit", (code) => process.exit(code ?? 1));
// Ctrl-C reaches the script as well; other signals reach only this process. Either way the script ends first.
process.on("SIGINT", () => {});
for (const signal of ["SIGTERM", "SIGHUP"]) process.on(signal, () => running.kill(signal));

/** Whether the installed packages are those that the project names. npm notes what it installed in a file of the same form. */
function isInstalled() {
  const installed = packagesIn("node_modules/.package-lock.json");
  return Object.entries(packagesIn("package-lock.json")).every(
    ([name, { version, optional }]) => !name || optional || installed[name]?.version === version,
  );
}

/**
 * @param {string} lockFile
 * @returns {Record<string, { version?: string, optional?: boolean }>}
 */
function packagesIn(lockFile) {
  try {
    return JSON.parse(readFileSync(join(repository, lockFile), "utf8")).packages;
  } catch {
    return {};
  }
}
