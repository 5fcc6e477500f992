import { createHash } from "node:crypto";
import { userIdOf } from "../../homeserver/synapseConfig.ts";

const LONGEST_STEM = 40;
/** Each try costs a request, and some names are everybody's first idea. */
const NUMBERED_UP_TO = 9;

/**
 * The usernames for an agent of that name, best first and without end. They go into a shell command, hence the few
 * characters. The same for the same owner and name, so that a preview holds.
 */
export function* usernamesFor(name: string, owner: string): Generator<string, never> {
  const stem = stemOf(name);
  if (stem) {
    yield stem;
    for (let number = 2; number <= NUMBERED_UP_TO; number++) yield `${stem}-${number}`;
  }
  for (let round = 0; ; round++) {
    const drawn = createHash("sha256").update(`${owner} ${round} ${name}`).digest("hex");
    yield `${stem || "agent"}-${drawn.slice(0, 10)}`;
  }
}

/** Whether an agent could have this ID. Whatever passes is safe in a path. */
export function isAgentId(userId: string): boolean {
  const username = /^@([a-z0-9-]{1,100}):/.exec(userId)?.[1];
  return username !== undefined && userId === userIdOf(username);
}

function stemOf(name: string): string {
  const letters = name.normalize("NFKD").replaceAll(/\p{M}/gu, "").toLowerCase();
  const stem = (letters.match(/[a-z0-9]+/g) ?? []).join("-").slice(0, LONGEST_STEM).replace(/-$/, "");
  // The first speak for the deployment, and the homeserver keeps bare numbers for guests.
  return /^wyndlark|^\d+$/.test(stem) ? `agent-${stem}` : stem;
}
