import { randomUUID } from "node:crypto";
import { callHomeserver, type HomeserverAccess } from "../../homeserver/callHomeserver.ts";
import { userIdOf } from "../../homeserver/synapseConfig.ts";
import { registerAccount, signinMethods, unlessMissing } from "../accounts.ts";
import { makeChat, declineInvitations } from "./agentChat.ts";
import type { Profile } from "./readProfile.ts";
import { type AgentName, note, noteOwner } from "./register.ts";
import { usernamesFor } from "./usernames.ts";

/**
 * The order counts where the homeserver goes away and nothing can be undone. Until it is listed, the account is one that
 * nobody can enter or has heard from. From then on it is a whole agent, whose chat its first sign-in would make.
 */
export async function createAgent(homeserver: HomeserverAccess, owner: string, profile: Profile & { name: string }) {
  const userId = await firstOf(usernamesFor(profile.name, owner), (name) => registerAccount(homeserver, name));
  const agent = { userId, owner };
  try {
    await noteOwner(homeserver, agent);
    await changeProfile(homeserver, agent, profile);
    await note(homeserver, agent, "created", String(Date.now()));
    return { userId, roomId: await makeChat(homeserver, agent) };
  } catch (error) {
    await deleteAgent(homeserver, agent).catch(() => console.error(`The half-made agent ${userId} stays.`));
    throw error;
  }
}

export function freeUsername(homeserver: HomeserverAccess, owner: string, name: string): Promise<string> {
  return firstOf(usernamesFor(name, owner), async (username) =>
    (await unlessMissing(callHomeserver(homeserver, accountPath(userIdOf(username))))) ? undefined : username,
  );
}

export async function changeProfile(homeserver: HomeserverAccess, agent: AgentName, profile: Profile): Promise<void> {
  for (const [field, value] of Object.entries({ displayname: profile.name, avatar_url: profile.avatarUrl })) {
    if (value === undefined) continue;
    const path = `/_matrix/client/v3/profile/${agent.userId}/${field}`;
    await callHomeserver(homeserver, path, { method: "PUT", as: agent.userId, body: { [field]: value } });
  }
  if (profile.about !== undefined) await note(homeserver, agent, "about", profile.about);
}

/** It leaves the list last: after a failure the owner still sees it, and can delete it again. */
export async function deleteAgent(homeserver: HomeserverAccess, agent: AgentName): Promise<void> {
  // First of all: an agent in many rooms would else go on working, and inviting, while they are gone through.
  await endSessions(homeserver, agent.userId);
  await declineInvitations(homeserver, agent);
  // The homeserver takes a closed account out of its rooms, and goes on with that after a restart.
  await callHomeserver(homeserver, `/_synapse/admin/v1/deactivate/${agent.userId}`, { method: "POST", body: {} });
  // It ends the sessions before it marks the account as closed, and a log-in can fall between the two.
  await endSessions(homeserver, agent.userId);
  await note(homeserver, agent, "created", "");
}

/**
 * Leaves the agent's earlier computers no way in. The homeserver lets any session add an e-mail address, and whoever
 * reads the mail set a password. A password can't be taken away again, only replaced by one that nobody knows.
 */
export async function shutOutComputers(homeserver: HomeserverAccess, userId: string): Promise<void> {
  const hasAddress = async () => {
    const { threepids } = await callHomeserver(homeserver, accountPath(userId));
    return Array.isArray(threepids) && threepids.length > 0;
  };
  await endSessions(homeserver, userId);
  let hasWayIn = (await hasAddress()) || (await signinMethods(homeserver, userId)).includes("password");
  while (hasWayIn) {
    const body = { threepids: [], password: randomUUID(), logout_devices: true };
    await callHomeserver(homeserver, accountPath(userId), { method: "PUT", body });
    // The addresses go first, and the old password can bring one back before it goes too.
    hasWayIn = await hasAddress();
  }
}

async function endSessions(homeserver: HomeserverAccess, userId: string): Promise<void> {
  await callHomeserver(homeserver, "/_matrix/client/v3/logout/all", { method: "POST", as: userId, body: {} });
}

export async function isClosed(homeserver: HomeserverAccess, userId: string): Promise<boolean> {
  return Boolean((await callHomeserver(homeserver, accountPath(userId))).deactivated);
}

export async function hasBackup(homeserver: HomeserverAccess, userId: string): Promise<boolean> {
  const backup = callHomeserver(homeserver, "/_matrix/client/v3/room_keys/version", { as: userId });
  return (await unlessMissing(backup)) !== undefined;
}

const accountPath = (userId: string) => `/_synapse/admin/v2/users/${encodeURIComponent(userId)}`;

async function firstOf(usernames: Iterator<string, never>, take: (username: string) => Promise<string | undefined>) {
  for (;;) {
    const taken = await take(usernames.next().value);
    if (taken) return taken;
  }
}
