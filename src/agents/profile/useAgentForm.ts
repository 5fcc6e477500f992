import { canDescribeAgent } from "../../app/client/agentsApi.ts";
import type { MyAgent } from "../../model/agents/myAgentsStore.ts";
import { useUnsavedText } from "../../model/unsent/useUnsavedText.ts";

export type AgentChanges = Partial<Pick<MyAgent, "name" | "about">>;

/** An agent's name and about text as they are being edited. What isn't saved outlives the page. */
export function useAgentForm(agent: MyAgent) {
  const name = useUnsavedText(agent.name, `${agent.userId} name`);
  const about = useUnsavedText(agent.about, `${agent.userId} about`);
  /** Only what differs. */
  const changes: AgentChanges = {
    ...(name.changed && { name: name.text.trim() }),
    ...(about.changed && { about: about.text.trim() }),
  };
  const changed = name.changed || about.changed;
  const isUnseen = name.other !== undefined || about.other !== undefined;

  return {
    name,
    about,
    changed,
    canSave: changed && !isUnseen && canDescribeAgent(changes),
    /** The work answers whether it went well. */
    async save(send: (changes: AgentChanges) => Promise<boolean>): Promise<void> {
      const ends = [name, about].map(({ beginSave, text }) => beginSave(text));
      if (await send(changes)) for (const end of ends) end();
    },
    discard(): void {
      name.write(undefined);
      about.write(undefined);
    },
  };
}
