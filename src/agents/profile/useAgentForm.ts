import { useEffect, useState } from "react";
import type { MyAgent } from "../../model/agents/myAgentsStore.ts";
import { createFormDrafts } from "../drafts/formDrafts.ts";

type Profile = Pick<MyAgent, "name" | "about">;

interface AgentForm extends Profile {
  /** What was saved when the user began, or has been taken over since. */
  over: Profile;
}

/** By the agent's user ID. */
const agentForms = createFormDrafts<AgentForm>("agent");

const sameText = (one: string, other: string) => one.trim() === other.trim();

/** An agent's name and about text as they are being edited. What isn't saved outlives the page. */
export function useAgentForm({ userId, name, about }: MyAgent) {
  const [form, setForm] = useState(() => agentForms.get(userId) ?? { over: { name, about }, name, about });
  if (form.over.name !== name || form.over.about !== about) setForm(takeOver(form, { name, about }));

  const renamed = !sameText(form.name, name);
  const changed = renamed || !sameText(form.about, about);
  useEffect(() => agentForms.set(userId, changed ? form : undefined), [userId, changed, form]);

  return {
    name: form.name,
    about: form.about,
    changed,
    canSave: changed && form.name.trim() !== "",
    /** Only what differs. */
    changes(): Partial<Profile> {
      return {
        ...(renamed && { name: form.name.trim() }),
        ...(!sameText(form.about, about) && { about: form.about.trim() }),
      };
    },
    change: (fields: Partial<Profile>) => setForm({ ...form, ...fields }),
    discard(): void {
      // At once: the page may be gone before the effect runs.
      agentForms.set(userId, undefined);
      setForm({ over: { name, about }, name, about });
    },
  };
}

/** The agent was changed, here or on another device: a field shows that unless the user is editing it. */
function takeOver(form: AgentForm, saved: Profile): AgentForm {
  const current = (field: keyof Profile) => (sameText(form[field], form.over[field]) ? saved[field] : form[field]);
  return { over: saved, name: current("name"), about: current("about") };
}
