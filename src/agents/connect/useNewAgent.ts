/*
 * Holds the form for a new agent and carries out its creation. The fields live in a draft that
 * outlasts the component, while `creating` and `error` belong to the page on show. `create` sends
 * the draft through `makeAgent`, which uploads the photo, makes the agent, joins its chat and
 * reloads the user's agents; then the page is told the new id.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { useState } from "react";
import { canDescribeAgent } from "../../app/client/agentsApi.ts";
import { getClient } from "../../app/client/clientState.ts";
import { serverErrorText } from "../../app/errors/serverErrorText.ts";
import { useLatest } from "../../app/waiting/useLatest.ts";
import { useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";
import { createFormDrafts } from "../../model/unsent/forms/formDrafts.ts";
import { useFormDraft } from "../../model/unsent/forms/useFormDraft.ts";
import { translate } from "../../text/translate.ts";
import { joinAgentChat } from "../mine/agentChat.ts";
import { createAgentOnce } from "../mine/createAgentOnce.ts";
import { markTipSeen } from "../onboarding/saveOnboarding.ts";
import { photoTooLargeError } from "../profile/photoSize.ts";

interface NewAgent {
  name: string;
  about: string;
  photo?: File;
}

const newAgents = createFormDrafts<NewAgent>("new agent");

const EMPTY: NewAgent = { name: "", about: "" };

/**
 * Spaces alone don't count as filled, in line with the trimming before the agent is made.
 */
const isFilled = ({ name, about, photo }: NewAgent) => Boolean(name.trim() || about.trim() || photo);

/** The form for a new agent. Whoever has left the page before the agent is made isn't told. */
export function useNewAgent(onCreated: (agentId: string) => void) {
  const { form, filled, change, discard, send } = useFormDraft(newAgents, "new", () => EMPTY, isFilled);
  const [creating, setCreating] = useState(false);
  const [error, setError] = useState<string>();
  const attempts = useLatest();
  const canCreate = canDescribeAgent(form);

  async function create(): Promise<void> {
    const client = getClient();
    // The form can be submitted by keyboard as well as by its buttons, so a second call during
    // creation has to end here.
    if (!client || !canCreate || creating) return;
    const isShown = attempts.begin();
    setCreating(true);
    setError(undefined);
    try {
      const agentId = await send(() => makeAgent(client, form));
      // `creating` stays true after success, so that the form can't make a second agent while the
      // page changes. A failure sets it back for another try.
      if (isShown()) onCreated(agentId);
    } catch (failure) {
      console.error("[Agents] Creating an agent failed:", failure);
      setError(serverErrorText(failure, translate("agents.create.failed")));
      setCreating(false);
    }
  }

  return {
    form,
    filled,
    canCreate,
    creating,
    error,
    change,
    create,
    pickPhoto(photo: File): void {
      const tooLarge = photoTooLargeError(photo);
      // A photo that fits clears an earlier error. One that is too large leaves the photo chosen
      // before in place.
      setError(tooLarge);
      if (!tooLarge) change({ photo });
    },
    discard,
  };
}

async function makeAgent(client: MatrixClient, { name, about, photo }: NewAgent): Promise<string> {
  // Comes before the agent is made, so a failed upload leaves no agent without its photo behind.
  // Without a photo, `picture` is undefined and nothing is uploaded.
  const picture = photo && (await client.uploadContent(photo, { name: photo.name, type: photo.type })).content_uri;
  const agent = await createAgentOnce(client, name.trim(), about.trim(), picture, async ({ userId, roomId }) => {
    try {
      await joinAgentChat(client, userId, roomId);
    } catch (failure) {
      // The invitation stays, and opening the chat accepts it.
      console.warn("[Agents] Joining the agent's chat failed:", failure);
    }
    markTipSeen("name");
    // Brings the new agent into the store, which other views ask whether an agent is the user's
    // own.
    await useMyAgentsStore.getState().load();
  });
  return agent.userId;
}
