import { execFile } from "node:child_process";
import { existsSync } from "node:fs";
import { mkdir, readdir, readFile, rename, rm, writeFile } from "node:fs/promises";
import { userInfo } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";
import { cacheFolder } from "../cacheFolder.ts";
import { oneAtATime } from "../oneAtATime.ts";
import { debianMirror, type DebianMirror } from "./debianMirror.ts";
import { pythonOfRoot, type Python } from "./pythonOfRoot.ts";

const run = promisify(execFile);

/**
 * Our own copy of Synapse: Debian's packages, unpacked into the user's cache folder and run from there. Needs neither
 * root nor anything installed, and leaves the machine's own packages alone.
 */
export async function installSynapse(): Promise<Python> {
  const root = join(cacheFolder(), `synapse-${process.arch}`);
  // The folder gets its name as the last step, so that it is complete or not there.
  if (!existsSync(root)) {
    await oneAtATime(`${root}.lock`, async () => {
      if (!existsSync(root)) await unpackPackages(root);
    });
  }
  return pythonOfRoot(root);
}

async function unpackPackages(root: string): Promise<void> {
  const mirror = debianMirror(await readSourceFiles());
  if (!mirror) throw new Error("This machine does not install from a Debian archive.");
  console.log("Fetching Synapse, the homeserver. This happens once and takes about a minute…");

  const partial = `${root}.partial`;
  const packages = join(partial, "apt", "archives");
  await rm(partial, { recursive: true, force: true });
  await downloadPackages(join(partial, "apt"), mirror);
  const unpacked = join(partial, "root");
  await mkdir(unpacked);
  for (const name of await readdir(packages)) {
    if (name.endsWith(".deb")) await run("dpkg-deb", ["--extract", join(packages, name), unpacked]);
  }
  // Some of the packages bring programs that run as root whoever calls them.
  await run("chmod", ["-R", "ug-s", unpacked]);
  // Proves that it runs here, and leaves the compiled modules that make each start quick.
  const python = await pythonOfRoot(unpacked);
  await run(python.command, [...python.args, "-c", "import synapse.app.homeserver, authlib"], { env: python.env });
  await rename(unpacked, root);
  await rm(partial, { recursive: true, force: true });
}

async function readSourceFiles(): Promise<string[]> {
  const folder = "/etc/apt/sources.list.d";
  const names = await readdir(folder).catch(() => []);
  const files = names.filter((name) => /\.(list|sources)$/.test(name)).map((name) => join(folder, name));
  return Promise.all(["/etc/apt/sources.list", ...files].map((file) => readFile(file, "utf8").catch(() => "")));
}

/** Lets apt work on a state of its own, in which nothing is installed yet. */
async function downloadPackages(folder: string, { uri, keyring }: DebianMirror): Promise<void> {
  await mkdir(join(folder, "lists", "partial"), { recursive: true });
  await mkdir(join(folder, "archives", "partial"), { recursive: true });
  await writeFile(join(folder, "status"), "");
  await writeFile(
    join(folder, "sources.list"),
    `deb ${keyring ? `[signed-by=${keyring}] ` : ""}${uri} unstable main\n`,
  );
  const settings = [
    `Dir::State=${folder}`,
    `Dir::State::status=${join(folder, "status")}`,
    `Dir::Cache=${folder}`,
    `Dir::Etc::SourceList=${join(folder, "sources.list")}`,
    "Dir::Etc::SourceParts=/dev/null",
    "Acquire::Languages=none",
    "APT::Install-Recommends=false",
    // Otherwise a mirror out of reach counts as an empty one.
    "APT::Update::Error-Mode=any",
    `APT::Sandbox::User=${userInfo().username}`,
    "Debug::NoLocking=1",
  ];
  const apt = async (...args: string[]) => {
    const command = [...settings.flatMap((setting) => ["-o", setting]), ...args];
    const options = { env: { ...process.env, LC_ALL: "C" }, maxBuffer: 64 * 1024 * 1024 };
    await run("apt-get", command, options).catch((error: Error & { stderr?: string }) => {
      throw new Error(error.stderr?.trim() || error.message, { cause: error });
    });
  };

  try {
    await apt("update");
  } catch (error) {
    // A mirror that stands still, as a snapshot does, is past its date for ever.
    if (!(error instanceof Error && /Release file .* is expired/.test(error.message))) throw error;
    settings.push("Acquire::Check-Valid-Until=false");
    await apt("update");
  }
  await apt("install", "--yes", "--download-only", "matrix-synapse", "python3-authlib");
}
