import { createHash } from "node:crypto";
import { isRecord } from "../../../src/app/values/isRecord.ts";
import { callHomeserver, type HomeserverAccess } from "../../homeserver/callHomeserver.ts";
import { MatrixError } from "../../homeserver/matrixError.ts";
import { SYSTEM_USER } from "../../homeserver/synapseConfig.ts";
import { unlessMissing } from "../accounts.ts";
import { roomPath } from "../sendToRoom.ts";
import { isAgentId } from "./usernames.ts";

/*
 * What is known of agents lies with the system user, where no other account can read or write: each agent's owner in
 * its account data, all else as state of a room that it is alone in. Every fact is an entry of its own and is only ever
 * written whole, so that fronts which know nothing of each other overwrite nothing of each other.
 */

export interface AgentName {
  userId: string;
  owner: string;
}

export type Agent = AgentName & Partial<Record<Fact, string>> & { createdTs: number };

/** `created` lists the agent. `signin` names the one allowed request whose log-in token counts. */
const FACTS = ["created", "about", "chat", "signin", "computer"] as const;
type Fact = (typeof FACTS)[number];

const MEMORY = `/_matrix/client/v3/user/${SYSTEM_USER}/account_data`;
const REGISTER_ROOM = `${MEMORY}/com.wyndlark.agents_register`;

/** Makes the room unless it is there. For the homeserver's start: two fronts could make one each. */
export async function prepareRegister(homeserver: HomeserverAccess): Promise<void> {
  if (await unlessMissing(callHomeserver(homeserver, REGISTER_ROOM))) return;
  const { room_id } = await callHomeserver(homeserver, "/_matrix/client/v3/createRoom", {
    method: "POST",
    body: { preset: "private_chat", creation_content: { "m.federate": false } },
  });
  await callHomeserver(homeserver, REGISTER_ROOM, { method: "PUT", body: { room_id } });
}

/** Whose agent an account is or was; nothing for a person. */
export async function ownerOf(homeserver: HomeserverAccess, userId: string): Promise<string | undefined> {
  if (!isAgentId(userId)) return undefined;
  const entry = await unlessMissing(callHomeserver(homeserver, ownerEntry(userId)));
  return entry && String(entry.owner);
}

export async function noteOwner(homeserver: HomeserverAccess, { userId, owner }: AgentName): Promise<void> {
  await callHomeserver(homeserver, ownerEntry(userId), { method: "PUT", body: { owner } });
}

/** Everybody who has or had an agent. */
export async function ownersOfAgents(homeserver: HomeserverAccess): Promise<Set<string>> {
  const path = `/_synapse/admin/v1/users/${SYSTEM_USER}/accountdata`;
  const { account_data } = await callHomeserver(homeserver, path);
  const entries = isRecord(account_data) && isRecord(account_data.global) ? account_data.global : {};
  const owners = Object.entries(entries).map(([type, entry]) =>
    type.startsWith(OWNER_TYPE) && isRecord(entry) ? String(entry.owner) : "",
  );
  return new Set(owners.filter(Boolean));
}

/** An empty value takes the fact away. */
export async function note(homeserver: HomeserverAccess, agent: AgentName, fact: Fact, value: string): Promise<void> {
  // A key that begins with a user ID could be written by that user only.
  const entry = `${typeOf(agent.owner)}/${encodeURIComponent(`${fact} ${agent.userId}`)}`;
  const path = `${roomPath(await registerRoom(homeserver))}/state/${entry}`;
  await callHomeserver(homeserver, path, { method: "PUT", body: { value } });
}

/** Oldest first. */
export async function agentsOf(homeserver: HomeserverAccess, owner: string): Promise<Agent[]> {
  const room = encodeURIComponent(await registerRoom(homeserver));
  const { state } = await callHomeserver(homeserver, `/_synapse/admin/v1/rooms/${room}/state?type=${typeOf(owner)}`);
  if (!Array.isArray(state)) throw new MatrixError(502, "M_UNKNOWN", "The homeserver's answer broke off.");
  const facts = new Map<string, Partial<Record<Fact, string>>>();
  for (const { type, state_key, content } of state.filter(isRecord)) {
    const [name, userId = ""] = String(state_key).split(" ");
    const fact = FACTS.find((known) => known === name);
    if (type !== typeOf(owner) || !fact || !isRecord(content) || !content.value) continue;
    facts.set(userId, { ...facts.get(userId), [fact]: String(content.value) });
  }
  return [...facts]
    .filter(([, known]) => known.created)
    .map(([userId, known]) => Object.assign(known, { userId, owner, createdTs: Number(known.created) }))
    .toSorted((one, other) => one.createdTs - other.createdTs || one.userId.localeCompare(other.userId));
}

/** Nothing for a person, an unknown account and a deleted agent. */
export async function findAgent(homeserver: HomeserverAccess, userId: string): Promise<Agent | undefined> {
  const owner = await ownerOf(homeserver, userId);
  return owner ? (await agentsOf(homeserver, owner)).find((agent) => agent.userId === userId) : undefined;
}

async function registerRoom(homeserver: HomeserverAccess): Promise<string> {
  return String((await callHomeserver(homeserver, REGISTER_ROOM)).room_id);
}

const OWNER_TYPE = "com.wyndlark.agent_owner.";
const ownerEntry = (userId: string) => `${MEMORY}/${OWNER_TYPE}${encodeURIComponent(userId)}`;

/** One event type for each owner, since the homeserver can look state up by type. A whole user ID might not fit. */
const typeOf = (owner: string) => `com.wyndlark.agents.${createHash("sha256").update(owner).digest("hex")}`;
