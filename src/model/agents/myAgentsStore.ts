import type { MatrixClient } from "matrix-js-sdk";
import { create } from "zustand";
import { shallow } from "zustand/shallow";
import { type AgentSummary, changesMade, fetchMyAgents, isAgentsApiUnavailable } from "../../app/client/agentsApi.ts";
import { answers } from "../../app/client/answers.ts";
import { getClient } from "../../app/client/clientState.ts";
import { readKeptData, writeKeptData } from "../../app/storage/keptUserData.ts";
import { profileOf } from "../people/profileOf.ts";
import { displayNameOrShortId } from "../people/shortUserId.ts";
import { readKeptAgents } from "./readKeptAgents.ts";

export interface MyAgent extends AgentSummary {
  name: string;
  avatarUrl?: string;
}

export interface MyAgentsState {
  /** Whose agents these are. */
  owner: string | null;
  /** Oldest first. An agent that hasn't changed stays the same object through all loads. */
  agents: readonly MyAgent[];
  /** "ready": a list is shown, fresh or kept. "unavailable": the homeserver has no agents directory. */
  status: "idle" | "loading" | "ready" | "error" | "unavailable";
  /**
   * Never fails. Settles when the list is at least as new as the last change that this page made at the directory, or
   * answers false when that one can't be had.
   */
  load(): Promise<boolean>;
  /** After a change that the directory has taken. */
  patch(userId: string, fields: Partial<Omit<MyAgent, "userId">>): void;
  remove(userId: string): void;
}

const PROFILE_MAX_AGE_MS = 60_000;

let running: Promise<boolean> | undefined;

/** The signed-in user's own agents. */
export const useMyAgentsStore = create<MyAgentsState>()((set, get) => {
  function beginWith(owner: string): void {
    running = undefined;
    const kept = readKeptAgents(readKeptData("agents", owner));
    set({ owner, agents: kept ?? [], status: kept ? "ready" : "idle" });
  }

  async function loadFor(owner: string, client: MatrixClient): Promise<boolean> {
    const isOwner = () => get().owner === owner;
    try {
      const loaded = await fetchCurrentAgents(client, isOwner);
      if (isOwner()) show(loaded);
      return isOwner();
    } catch (error) {
      console.error("[MyAgents] Failed to load agents:", error);
      if (isOwner() && get().status !== "ready") {
        set({ status: isAgentsApiUnavailable(error) ? "unavailable" : "error" });
      }
      return false;
    }
  }

  function show(loaded: readonly MyAgent[]): void {
    const { agents: shown, status } = get();
    const agents = keepUnchanged(shown, loaded);
    if (agents === shown && status === "ready") return;
    set({ agents, status: "ready" });
    keep();
  }

  const keep = () => writeKeptData("agents", get().owner, get().agents);

  return {
    owner: null,
    agents: [],
    status: "idle",

    async load() {
      const client = getClient();
      const owner = client?.getUserId();
      if (!client || !owner) return false;
      if (owner !== get().owner) beginWith(owner);
      if (!running) {
        // A list stays on the screen meanwhile, and so does the word that there is no directory.
        if (get().status === "idle" || get().status === "error") set({ status: "loading" });
        const own = loadFor(owner, client).finally(() => {
          if (running === own) running = undefined;
        });
        running = own;
      }
      return await running;
    },

    patch(userId, fields) {
      void answers.invalidateQueries(profileOf(userId));
      set(({ agents }) => ({
        agents: agents.map((agent) => (agent.userId === userId ? { ...agent, ...fields } : agent)),
      }));
      keep();
    },

    remove(userId) {
      set(({ agents }) => ({ agents: agents.filter((agent) => agent.userId !== userId) }));
      keep();
    },
  };
});

/** A list that was asked for before a change may lack it, and would undo it on the screen. */
async function fetchCurrentAgents(client: MatrixClient, isWanted: () => boolean): Promise<MyAgent[]> {
  for (;;) {
    const changes = changesMade();
    const summaries = await fetchMyAgents(client);
    const agents = await Promise.all(summaries.map((summary) => withProfile(client, summary)));
    if (changes === changesMade() || !isWanted()) return agents;
  }
}

async function withProfile(client: MatrixClient, summary: AgentSummary): Promise<MyAgent> {
  const question = { ...profileOf(summary.userId), staleTime: PROFILE_MAX_AGE_MS, retry: false };
  const profile = await answers.query(question).catch(() => undefined);
  const user = client.getUser(summary.userId);
  return {
    ...summary,
    name: displayNameOrShortId(profile?.name || user?.displayName, summary.userId),
    avatarUrl: (profile ? profile.avatarUrl : user?.avatarUrl) || undefined,
  };
}

function keepUnchanged(shown: readonly MyAgent[], loaded: readonly MyAgent[]): readonly MyAgent[] {
  const known = new Map(shown.map((agent) => [agent.userId, agent]));
  const agents = loaded.map((agent) => {
    const before = known.get(agent.userId);
    return before && shallow(before, agent) ? before : agent;
  });
  return shallow(shown, agents) ? shown : agents;
}
