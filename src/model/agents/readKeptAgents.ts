import { isRecord } from "../../app/values/isRecord.ts";
import type { MyAgent } from "./myAgentsStore.ts";

/** The agents that an earlier start left on the device; nothing when it left none. */
export function readKeptAgents(kept: unknown): MyAgent[] | undefined {
  if (!Array.isArray(kept)) return undefined;
  // What an agent lacks isn't kept. Missing altogether, it would make every agent look changed to the next load.
  return kept.filter(isMyAgent).map((agent) => ({ ...agent, computer: agent.computer, avatarUrl: agent.avatarUrl }));
}

function isMyAgent(value: unknown): value is MyAgent {
  if (!isRecord(value)) return false;
  const { userId, name, about, createdTs, computer, avatarUrl } = value;
  return (
    [userId, name, about].every((text) => typeof text === "string") &&
    [computer, avatarUrl].every((text) => text === undefined || typeof text === "string") &&
    typeof createdTs === "number" &&
    typeof value.signedIn === "boolean" &&
    typeof value.backup === "boolean"
  );
}
