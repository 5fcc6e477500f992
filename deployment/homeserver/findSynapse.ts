import { constants } from "node:fs";
import { access, readFile } from "node:fs/promises";
import { basename, delimiter, join } from "node:path";
import { installSynapse } from "./installSynapse.ts";

export interface SynapseCommand {
  command: string;
  args: string[];
  env: NodeJS.ProcessEnv;
}

/** Ends with the process that holds the other end of its standard input, however that one ended. */
const RUN_WHILE_WANTED = `
import os, signal, threading
def end_with_parent():
    os.read(0, 1)
    os.kill(os.getpid(), signal.SIGTERM)
threading.Thread(target=end_with_parent, daemon=True).start()
from synapse.app.homeserver import main
main()
`;

const HOW_TO_INSTALL = `Start again once that is mended, or install Synapse yourself:

    pipx install "matrix-synapse[oidc,url-preview]"

If it isn't found then, name its command, or the Python that has it, in the environment variable WYNDLARK_SYNAPSE.`;

/** The homeserver that a setting names, else the one on PATH, else our own copy, which is fetched at the first need. */
export async function findSynapse(): Promise<SynapseCommand> {
  const named = process.env.WYNDLARK_SYNAPSE || (await findOnPath("synapse_homeserver"));
  if (named) {
    const python = basename(named).startsWith("python") ? named : await pythonOfScript(named);
    return python
      ? { command: python, args: ["-c", RUN_WHILE_WANTED], env: process.env }
      : { command: named, args: [], env: process.env };
  }
  try {
    const { command, args, env } = await installSynapse();
    return { command, args: [...args, "-c", RUN_WHILE_WANTED], env };
  } catch (error) {
    const reason = error instanceof Error ? error.message : error;
    throw new Error(`Synapse, the homeserver, could not be fetched: ${reason}\n\n${HOW_TO_INSTALL}`, { cause: error });
  }
}

async function findOnPath(name: string): Promise<string | undefined> {
  for (const folder of (process.env.PATH ?? "").split(delimiter)) {
    const file = join(folder, name);
    if (folder && (await isProgram(file))) return file;
  }
  return undefined;
}

function isProgram(file: string): Promise<boolean> {
  return access(file, constants.X_OK).then(
    () => true,
    () => false,
  );
}

/** Synapse's command is a small script: the Python named in its first line can run it just as well. */
async function pythonOfScript(file: string): Promise<string | undefined> {
  const firstLine = (await readFile(file, "latin1").catch(() => "")).split("\n", 1)[0] ?? "";
  return /^#!\s*(?:\/usr\/bin\/env\s+)?(\S*python[\d.]*)\s*$/.exec(firstLine)?.[1];
}
