import { type MatrixClient, MatrixError, Method } from "matrix-js-sdk";
import { isRecord } from "../values/isRecord.ts";
import { isTooLong } from "../values/isTooLong.ts";

const AGENTS_API_PREFIX = "/_synapse/client/wyndlark/agents/v1";

export const AGENT_NAME_MAX_CHARS = 80;
export const AGENT_ABOUT_MAX_CHARS = 500;

/** Whether the directory takes what an agent is to be called and to do. What isn't given stays as it is. */
export const canDescribeAgent = ({ name, about = "" }: { name?: string; about?: string }): boolean =>
  name?.trim() !== "" && !isTooLong(name ?? "", AGENT_NAME_MAX_CHARS) && !isTooLong(about, AGENT_ABOUT_MAX_CHARS);

/** One of the user's agents, as the directory lists it. */
export interface AgentSummary {
  userId: string;
  createdTs: number;
  /** It has been signed in on some computer. */
  signedIn: boolean;
  /** What it does; may be empty. */
  about: string;
  computer?: string;
  /** It keeps a backup of its history, whose key the user holds. */
  backup: boolean;
}

let changes = 0;

/** Grows with every change that the directory has taken from this page. What it gave before may lack the last one. */
export const changesMade = (): number => changes;

/** A deleted agent is none any more, but still had an owner. */
type AgentInfo = { agent: false; owner?: string } | { agent: true; owner: string; about: string };

/** Oldest first. */
export async function fetchMyAgents(client: MatrixClient): Promise<AgentSummary[]> {
  const { agents } = await agentsApiRequest(client, Method.Get, "mine");
  if (!Array.isArray(agents)) throw new Error("The agents directory gave no list");
  return agents.filter(isRecord).map((agent) => ({
    userId: textOf(agent.user_id),
    createdTs: Number(agent.created_ts) || 0,
    signedIn: Boolean(agent.signed_in),
    about: textOf(agent.about),
    computer: textOf(agent.computer) || undefined,
    backup: Boolean(agent.backup),
  }));
}

export async function fetchAgentInfo(client: MatrixClient, userId: string): Promise<AgentInfo> {
  const info = await agentsApiRequest(client, Method.Get, "info", undefined, { user_id: userId });
  const owner = textOf(info.owner);
  return info.agent ? { agent: true, owner, about: textOf(info.about) } : { agent: false, owner: owner || undefined };
}

/** Gives the new agent and the direct chat that it has invited the user to. */
export async function createAgent(
  client: MatrixClient,
  name: string,
  about?: string,
  avatarUrl?: string,
): Promise<{ userId: string; roomId: string }> {
  const made = await agentsApiRequest(client, Method.Post, "create", { name, about, avatar_url: avatarUrl });
  return { userId: textOf(made.user_id), roomId: textOf(made.room_id) };
}

/** What isn't given stays as it is; an empty about text takes it away. */
export async function updateAgent(
  client: MatrixClient,
  userId: string,
  { name, about, avatarUrl }: { name?: string; about?: string; avatarUrl?: string },
): Promise<void> {
  await agentsApiRequest(client, Method.Post, "update", { user_id: userId, name, about, avatar_url: avatarUrl });
}

export async function deleteAgent(client: MatrixClient, userId: string): Promise<void> {
  await agentsApiRequest(client, Method.Post, "delete", { user_id: userId });
}

/** The username that an agent of this name would get, without the at sign. */
export async function proposeAgentUsername(client: MatrixClient, name: string): Promise<string> {
  return textOf((await agentsApiRequest(client, Method.Get, "username", undefined, { name })).username);
}

/** The number is the one that the user tapped. */
export async function answerAgentSignIn(
  client: MatrixClient,
  requestId: string,
  answer: { allow: true; number: number } | { allow: false },
): Promise<void> {
  await agentsApiRequest(client, Method.Post, "signin/answer", { request_id: requestId, ...answer });
}

/** The homeserver has no agents directory. What the directory itself doesn't find has a code of its own. */
export function isAgentsApiUnavailable(error: unknown): boolean {
  if (!(error instanceof MatrixError)) return false;
  return (error.httpStatus === 404 || error.httpStatus === 405) && error.errcode !== "M_NOT_FOUND";
}

async function agentsApiRequest(
  client: MatrixClient,
  method: Method,
  path: string,
  body?: Record<string, unknown>,
  query?: Record<string, string>,
): Promise<Record<string, unknown>> {
  const reply = await client.http.authedRequest<unknown>(method, `/${path}`, query, body, {
    prefix: AGENTS_API_PREFIX,
  });
  if (method === Method.Post) changes += 1;
  return isRecord(reply) ? reply : {};
}

const textOf = (value: unknown): string => (typeof value === "string" ? value : "");
