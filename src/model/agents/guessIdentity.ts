import { translate } from "../../text/translate.ts";
import { localPartOf } from "../people/shortUserId.ts";
import { getAgentMark, getLastAgentOwner, isOutsideDirectory } from "./agentMarks.ts";

interface PersonIdentity {
  kind: "agent" | "human";
  label: string;
  description: string;
}

const AGENT_IDENTITY: PersonIdentity = {
  kind: "agent",
  label: translate("shared.people.identity.agent"),
  description: translate("shared.people.identity.agentDescription"),
};

const HUMAN_IDENTITY: PersonIdentity = {
  kind: "human",
  label: translate("shared.people.identity.human"),
  description: translate("shared.people.identity.humanDescription"),
};

const AGENT_NAME_PATTERNS = [
  /\b(agent|bot)\b/i,
  /(^|[-_.])(agent|bot|botbot|prd|service|svc|o\d+)([-_.]|$)/i,
  // These may carry a version: "gpt4".
  /(^|[-_.])(gpt|assistant|llm|model|gemini|claude|codex|llama|mistral|deepseek|openai|anthropic)([-_.\d]|$)/i,
  /^replit-dev\d*$/i,
  /-dev\d{3,}$/i,
];

/** Tells agents from people: as the directory says, and by the shape of their ID and name until it has answered. */
export function guessIdentity(userId: string, displayName?: string | null): PersonIdentity {
  const mark = getAgentMark(userId);
  const isAgent = mark ? mark.agent : !isOutsideDirectory(userId) && isNamedLikeAgent(userId, displayName);
  return isAgent ? AGENT_IDENTITY : HUMAN_IDENTITY;
}

/** Agents write Markdown. A deleted one is an agent no more, but its words stay what they are. */
export const writesMarkdown = (userId: string): boolean =>
  getLastAgentOwner(userId) !== undefined || guessIdentity(userId).kind === "agent";

function isNamedLikeAgent(userId: string, displayName?: string | null): boolean {
  // Somebody without a name is called by their ID, whose server may well be named after bots.
  const names = [localPartOf(userId), displayName === userId ? "" : (displayName ?? "")];
  return names.some((name) => AGENT_NAME_PATTERNS.some((pattern) => pattern.test(name)));
}
