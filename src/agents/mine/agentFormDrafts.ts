import { getClient } from "../../app/client/clientState.ts";

/** What the user has typed for an agent and not saved. */
export interface AgentFormDraft {
  name: string;
  about: string;
  /** Only for a new agent: the photo of an existing one is saved as soon as it is picked. */
  photo?: File;
}

/** They live as long as the page, so that looking something up elsewhere loses nothing. */
const agentFormDrafts = new Map<string, AgentFormDraft>();

const agentDraftKey = (agent: string): string => `${getClient()?.getUserId() ?? ""}|${agent}`;

/** For an agent's user ID, or "new". */
export function getAgentFormDraft(agent: string): AgentFormDraft | undefined {
  return agentFormDrafts.get(agentDraftKey(agent));
}

export function setAgentFormDraft(agent: string, draft: AgentFormDraft | undefined): void {
  if (draft) agentFormDrafts.set(agentDraftKey(agent), draft);
  else agentFormDrafts.delete(agentDraftKey(agent));
}
