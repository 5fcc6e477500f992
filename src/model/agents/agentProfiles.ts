import type { MatrixClient } from "matrix-js-sdk";

const AGENT_PROFILE_CACHE_MS = 60_000;

interface AgentProfile {
  name?: string;
  avatarUrl?: string;
}

const profiles = new Map<string, { at: number; request: Promise<AgentProfile | undefined> }>();

/** Asks the server at most once a minute for each agent. Nothing when it doesn't say; then the next caller asks again. */
export function fetchAgentProfileCached(client: MatrixClient, userId: string): Promise<AgentProfile | undefined> {
  const cached = profiles.get(userId);
  if (cached && Date.now() - cached.at < AGENT_PROFILE_CACHE_MS) return cached.request;
  const request = client.getProfileInfo(userId).then(
    ({ displayname: name, avatar_url: avatarUrl }) => ({ name, avatarUrl }),
    () => {
      if (profiles.get(userId)?.request === request) profiles.delete(userId);
      return undefined;
    },
  );
  profiles.set(userId, { at: Date.now(), request });
  return request;
}

export function forgetAgentProfiles(userId?: string): void {
  if (userId) profiles.delete(userId);
  else profiles.clear();
}
