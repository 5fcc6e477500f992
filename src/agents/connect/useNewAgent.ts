import type { MatrixClient } from "matrix-js-sdk";
import { useState } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { serverErrorText } from "../../app/errors/serverErrorText.ts";
import { useLatest } from "../../app/waiting/useLatest.ts";
import { useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";
import { translate } from "../../text/translate.ts";
import { joinAgentChat } from "../mine/agentChat.ts";
import { type AgentFormDraft, getAgentFormDraft, setAgentFormDraft } from "../mine/agentFormDrafts.ts";
import { createAgentOnce } from "../mine/createAgentOnce.ts";
import { markTipSeen } from "../onboarding/saveOnboarding.ts";
import { photoTooLargeError } from "../profile/photoSize.ts";

const EMPTY: AgentFormDraft = { name: "", about: "" };

const isFilled = ({ name, about, photo }: AgentFormDraft) => Boolean(name.trim() || about.trim() || photo);

/**
 * The form for a new agent. What is typed outlives the page, until it is discarded or the agent is made. Whoever has
 * left the page before that isn't told.
 */
export function useNewAgent(onCreated: (agentId: string) => void) {
  const [form, setForm] = useState(() => getAgentFormDraft("new") ?? EMPTY);
  const [creating, setCreating] = useState(false);
  const [error, setError] = useState<string>();
  const attempts = useLatest();

  function change(fields: Partial<AgentFormDraft>): void {
    const changed = { ...form, ...fields };
    setForm(changed);
    setAgentFormDraft("new", isFilled(changed) ? changed : undefined);
  }

  async function create(): Promise<void> {
    const client = getClient();
    if (!client || !form.name.trim() || creating) return;
    const isShown = attempts.begin();
    setCreating(true);
    setError(undefined);
    // Whoever leaves now and comes back isn't offered to make the same agent again.
    setAgentFormDraft("new", undefined);
    try {
      const agentId = await makeAgent(client, form);
      markTipSeen("name");
      await useMyAgentsStore.getState().load();
      if (!isShown()) return;
      setAgentFormDraft("new", undefined);
      onCreated(agentId);
    } catch (failure) {
      if (!getAgentFormDraft("new")) setAgentFormDraft("new", form);
      console.error("[Agents] Creating an agent failed:", failure);
      setError(serverErrorText(failure, translate("agents.create.failed")));
      setCreating(false);
    }
  }

  return {
    form,
    filled: isFilled(form),
    creating,
    error,
    change,
    create,
    pickPhoto(photo: File): void {
      const tooLarge = photoTooLargeError(photo);
      setError(tooLarge);
      if (!tooLarge) change({ photo });
    },
    discard: () => setAgentFormDraft("new", undefined),
  };
}

async function makeAgent(client: MatrixClient, { name, about, photo }: AgentFormDraft): Promise<string> {
  const picture = photo && (await client.uploadContent(photo, { name: photo.name, type: photo.type })).content_uri;
  const { userId, roomId } = await createAgentOnce(client, name.trim(), about.trim(), picture);
  try {
    await joinAgentChat(client, userId, roomId);
  } catch (failure) {
    // The invitation stays, and opening the chat accepts it.
    console.warn("[Agents] Joining the agent's chat failed:", failure);
  }
  return userId;
}
