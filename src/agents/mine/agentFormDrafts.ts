import { createFormDrafts } from "../drafts/formDrafts.ts";

/** What the user has typed for an agent and not saved. */
export interface AgentFormDraft {
  name: string;
  about: string;
  /** Only for a new agent: the photo of an existing one is saved as soon as it is picked. */
  photo?: File;
}

/** By the agent's user ID, or "new". */
export const agentFormDrafts = createFormDrafts<AgentFormDraft>();
