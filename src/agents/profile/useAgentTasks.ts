import type { MatrixClient } from "matrix-js-sdk";
import { useState } from "react";
import { deleteAgent, updateAgent } from "../../app/client/agentsApi.ts";
import { nextClient } from "../../app/client/sending/clientFor.ts";
import { serverErrorText } from "../../app/errors/serverErrorText.ts";
import { useLatest } from "../../app/waiting/useLatest.ts";
import { type MyAgent, useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";
import { translate } from "../../text/translate.ts";
import { findAgentChat } from "../mine/agentChat.ts";
import { photoTooLargeError } from "./photoSize.ts";
import type { AgentChanges } from "./useAgentForm.ts";

/** How each task is called in the log, and what the user reads when it fails. */
const FAILURES = {
  save: {
    log: "Save",
    text: (failure: unknown) => serverErrorText(failure, translate("agents.agent.saveFailed")),
  },
  photo: { log: "Photo change", text: () => translate("agents.agent.photoFailed") },
  chat: { log: "Opening the agent's chat", text: () => translate("agents.agent.chatFailed") },
  delete: {
    log: "Delete",
    text: (failure: unknown) => serverErrorText(failure, translate("agents.agent.deleteFailed")),
  },
};

type Task = keyof typeof FAILURES;

/** What the page of an agent does on the user's word. Every failure ends in `tell`; an empty text takes it back. */
export function useAgentTasks({ userId, name }: MyAgent, tell: (failure: string) => void) {
  const [running, setRunning] = useState<readonly Task[]>([]);
  const searches = useLatest();

  /** Answers whether it worked. */
  async function run(task: Task, work: (client: MatrixClient) => Promise<void>): Promise<boolean> {
    if (running.includes(task)) return false;
    tell("");
    setRunning((tasks) => [...tasks, task]);
    try {
      await work(await nextClient());
      return true;
    } catch (failure) {
      console.error(`[Agents] ${FAILURES[task].log} failed:`, failure);
      tell(FAILURES[task].text(failure));
      // Perhaps another device has deleted the agent.
      void useMyAgentsStore.getState().load();
      return false;
    } finally {
      setRunning((tasks) => tasks.filter((other) => other !== task));
    }
  }

  return {
    isRunning: (task: Task) => running.includes(task),

    save: (changes: AgentChanges) =>
      run("save", async (client) => {
        await updateAgent(client, userId, changes);
        useMyAgentsStore.getState().patch(userId, changes);
      }),

    async changePhoto(photo: File): Promise<void> {
      const tooLarge = photoTooLargeError(photo);
      if (tooLarge) return tell(tooLarge);
      await run("photo", async (client) => {
        const { content_uri: avatarUrl } = await client.uploadContent(photo, { name: photo.name, type: photo.type });
        await updateAgent(client, userId, { avatarUrl });
        useMyAgentsStore.getState().patch(userId, { avatarUrl });
      });
    },

    /** Whoever leaves the page during the search isn't taken to the chat. */
    openChat(open: (roomId: string) => void): Promise<boolean> {
      const isWanted = searches.begin();
      return run("chat", async (client) => {
        const roomId = await findAgentChat(client, userId);
        if (!isWanted()) return;
        if (roomId) open(roomId);
        else tell(translate("agents.agent.chatNotFound", { name }));
      });
    },

    remove: () => run("delete", (client) => deleteIfThere(client, userId)),
  };
}

/** The reply can get lost after the agent was deleted, and another device may have been quicker. */
async function deleteIfThere(client: MatrixClient, userId: string): Promise<void> {
  try {
    await deleteAgent(client, userId);
  } catch (failure) {
    await useMyAgentsStore.getState().load();
    if (useMyAgentsStore.getState().agents.some((agent) => agent.userId === userId)) throw failure;
  }
}
