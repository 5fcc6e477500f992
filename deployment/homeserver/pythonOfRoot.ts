import { readdir } from "node:fs/promises";
import { join } from "node:path";

export interface Python {
  command: string;
  args: string[];
  env: NodeJS.ProcessEnv;
}

/**
 * How to run the Python of an unpacked Debian system in place: through that system's own loader and libraries, since
 * this machine's may be older.
 */
export async function pythonOfRoot(root: string): Promise<Python> {
  const everyLibrary = join(root, "usr", "lib");
  for (const name of await readdir(everyLibrary)) {
    if (!name.includes("-linux-gnu")) continue;
    const libraries = join(everyLibrary, name);
    const loader = (await readdir(libraries)).find((file) => /^ld-linux.*\.so\.\d+$/.test(file));
    if (!loader) continue;
    return {
      command: join(libraries, loader),
      args: ["--library-path", libraries, join(root, "usr", "bin", "python3")],
      env: pythonEnvironment({ PYTHONHOME: join(root, "usr"), PYTHONNOUSERSITE: "1" }),
    };
  }
  throw new Error(`${root} holds no Python that runs on this machine.`);
}

/** Settings of the machine's own Python would mislead another one. */
function pythonEnvironment(own: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  const inherited = Object.entries(process.env).filter(([name]) => !name.startsWith("PYTHON"));
  return { ...Object.fromEntries(inherited), ...own };
}
