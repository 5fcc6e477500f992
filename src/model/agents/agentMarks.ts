import { create } from "zustand";
import { fetchAgentInfo, isAgentsApiUnavailable } from "../../app/client/agentsApi.ts";
import { answers } from "../../app/client/answers.ts";
import { getClient } from "../../app/client/clientState.ts";
import { requireClient } from "../../app/client/requireClient.ts";
import { isPassingFailure } from "../../app/errors/isPassingFailure.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { deviceStorage } from "../../app/storage/quietStorage.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { fewAtATime } from "../../app/waiting/fewAtATime.ts";
import { serverOf } from "../people/shortUserId.ts";

/** What the agents directory has said about an account. */
interface AgentMark {
  agent: boolean;
  /** Whose agent it is, or was before it was deleted. */
  owner?: string;
  about?: string;
  /** When the directory was asked. */
  ts: number;
}

const AGENT_MARK_MAX_AGE_MS = 24 * 60 * 60_000;
const BURST_MS = 50;
/** One that fails keeps its place while it is tried again, so that a directory in trouble isn't stormed. */
const lookUpInTurn = fewAtATime(4);

interface OwnerMarks {
  /** The signed-in user that the marks are kept for. */
  owner: string;
  server: string | undefined;
  byUser: Map<string, AgentMark>;
  /** False once the server turned out to have no directory. */
  available: boolean;
  /** Waiting, being looked up, or answered in this page run. */
  asked: Set<string>;
  unsaved: boolean;
}

const useAgentMarksVersionStore = create<{ version: number }>(() => ({ version: 0 }));

let current: OwnerMarks | undefined;
let bump: ReturnType<typeof setTimeout> | undefined;

/**
 * What is known of an account at this moment. Never waits: what isn't known, or is old, is looked up behind it, and the
 * version tells when that has changed something.
 */
export function getAgentMark(userId: string): AgentMark | undefined {
  const marks = marksOfSignedInUser();
  if (!marks) return undefined;
  const mark = marks.byUser.get(userId);
  if (isDue(marks, userId, mark)) {
    marks.asked.add(userId);
    // Not while a view is being drawn.
    queueMicrotask(() => void lookUpInTurn(() => lookUp(marks, userId)));
  }
  return mark;
}

export function getAgentOwner(userId: string): string | undefined {
  const mark = getAgentMark(userId);
  return mark?.agent ? mark.owner : undefined;
}

/** Also after the agent was deleted: what it has begun is its owner's. */
export function getLastAgentOwner(userId: string): string | undefined {
  return getAgentMark(userId)?.owner;
}

export function getAgentAbout(userId: string): string | undefined {
  const mark = getAgentMark(userId);
  return mark?.agent ? mark.about : undefined;
}

/** A directory knows the agents of its own server, and no other server has any that it should know. */
export function isOutsideDirectory(userId: string): boolean {
  const marks = marksOfSignedInUser();
  return marks !== undefined && marks.available && serverOf(userId) !== marks.server;
}

/** For views that ask for marks while they render: they render again when marks change. */
export function useAgentMarksVersion(): number {
  return useAgentMarksVersionStore((state) => state.version);
}

/** What `read` makes of the marks. The view renders again only when that changes. */
export function useFromAgentMarks<Result>(read: () => Result): Result {
  // The kept marks are those of a user, whom the client names: rows drawn before it have none yet.
  useSessionStore((state) => state.clientReady);
  return useAgentMarksVersionStore(read);
}

/** Answers come in bursts: the views draw, and the device writes, once for each. */
function bumpAgentMarksVersion(): void {
  bump ??= setTimeout(() => {
    bump = undefined;
    if (current) save(current);
    useAgentMarksVersionStore.setState(({ version }) => ({ version: version + 1 }));
  }, BURST_MS);
}

function marksOfSignedInUser(): OwnerMarks | undefined {
  const owner = getClient()?.getUserId();
  if (!owner) return undefined;
  if (current?.owner !== owner) {
    if (current) save(current);
    current = {
      owner,
      server: serverOf(owner),
      byUser: readKeptMarks(owner),
      available: true,
      asked: new Set(),
      unsaved: false,
    };
  }
  return current;
}

function isDue(marks: OwnerMarks, userId: string, mark: AgentMark | undefined): boolean {
  if (!marks.available || marks.asked.has(userId) || serverOf(userId) !== marks.server) return false;
  return !mark || Date.now() - mark.ts > AGENT_MARK_MAX_AGE_MS;
}

async function lookUp(marks: OwnerMarks, userId: string): Promise<void> {
  if (!marks.available || marks !== current) return;
  try {
    const info = await answers.query({
      queryKey: ["agentInfo", userId],
      queryFn: () => fetchAgentInfo(requireClient(), userId),
      gcTime: 0,
    });
    const about = info.agent ? info.about || undefined : undefined;
    marks.byUser.set(userId, { agent: info.agent, owner: info.owner, about, ts: Date.now() });
    marks.unsaved = true;
  } catch (error) {
    if (isAgentsApiUnavailable(error)) marks.available = false;
    // The views that show them ask again when they draw.
    else if (isPassingFailure(error)) marks.asked.delete(userId);
  }
  bumpAgentMarksVersion();
}

const storageKey = (owner: string): string => `wyndlark.agentMarks.${owner}`;

function readKeptMarks(owner: string): Map<string, AgentMark> {
  const kept = deviceStorage.readJSON(storageKey(owner));
  const marks = new Map<string, AgentMark>();
  for (const [userId, mark] of Object.entries(isRecord(kept) ? kept : {})) {
    if (isRecord(mark) && typeof mark.agent === "boolean" && typeof mark.ts === "number") {
      marks.set(userId, { agent: mark.agent, owner: textOf(mark.owner), about: textOf(mark.about), ts: mark.ts });
    }
  }
  return marks;
}

const textOf = (value: unknown): string | undefined => (typeof value === "string" ? value : undefined);

function save(marks: OwnerMarks): void {
  if (!marks.unsaved) return;
  marks.unsaved = false;
  deviceStorage.writeJSON(storageKey(marks.owner), Object.fromEntries(marks.byUser));
}
