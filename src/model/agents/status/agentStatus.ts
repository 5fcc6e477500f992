import { isRecord } from "../../../app/values/isRecord.ts";

export const AGENT_STATUS_EVENT_TYPE = "com.wyndlark.agent_status";

/** An agent that has said nothing for so long has probably stopped without saying so. */
const AGENT_STATUS_STALE_MS = 30 * 60_000;

export type AgentStatus =
  | { kind: "offline"; since?: number }
  /** Without a name, it is the user who is waited for. */
  | { kind: "waiting"; who?: string }
  | { kind: "working" | "done"; note?: string }
  | { kind: "idle" };

function agentStatusFromEvent(content: unknown, timestamp: number, now: number): AgentStatus {
  const { state, note } = isRecord(content) ? content : {};
  if ((state !== "working" && state !== "done") || now - timestamp >= AGENT_STATUS_STALE_MS) return { kind: "idle" };
  return { kind: state, note: (typeof note === "string" && note.trim()) || undefined };
}

/** What an agent is doing. Null while its presence isn't known: its last word may be from before it went away. */
export function deriveAgentStatus(
  presence: { state: string; lastActiveAgo?: number } | null,
  waitingFor: { who?: string } | undefined,
  statusEvent: { content: unknown; timestamp: number } | null,
  now: number,
): AgentStatus | null {
  if (presence?.state === "offline") {
    return { kind: "offline", since: presence.lastActiveAgo === undefined ? undefined : now - presence.lastActiveAgo };
  }
  if (waitingFor) return { kind: "waiting", who: waitingFor.who };
  if (!presence) return null;
  return statusEvent ? agentStatusFromEvent(statusEvent.content, statusEvent.timestamp, now) : { kind: "idle" };
}
