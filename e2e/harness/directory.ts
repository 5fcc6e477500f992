import type { Account } from "./accounts.ts";

export const DIRECTORY = "/_synapse/client/wyndlark/agents/v1";

export interface MadeAgent {
  userId: string;
  /** Its direct chat with the owner. */
  roomId: string;
}

/** One call of the agents directory, refused or not. `caller` is the address that it seems to come from. */
export async function askDirectory(
  origin: string,
  step: string,
  fields: object = {},
  { accessToken, caller }: { accessToken?: string; caller?: string } = {},
) {
  const reads = ["mine", "info", "username"].includes(step);
  const query = reads ? `?${new URLSearchParams(Object.entries(fields))}` : "";
  const response = await fetch(`${origin}${DIRECTORY}/${step}${query}`, {
    method: reads ? "GET" : "POST",
    headers: {
      ...(accessToken && { Authorization: `Bearer ${accessToken}` }),
      ...(caller && { "X-Forwarded-For": caller }),
    },
    body: reads ? undefined : JSON.stringify(fields),
  });
  return { status: response.status, reply: await response.json() };
}

/** The same, failing with the directory's own words. */
export async function callDirectory(...call: Parameters<typeof askDirectory>) {
  const { status, reply } = await askDirectory(...call);
  if (status !== 200) throw new Error(`${call[1]}: ${status} ${JSON.stringify(reply)}`);
  return reply;
}

/** A new agent, not signed in. The owner is invited to its chat. */
export async function makeAgent(origin: string, owner: Account, name: string, more: object = {}): Promise<MadeAgent> {
  const { user_id, room_id } = await callDirectory(origin, "create", { name, ...more }, owner);
  return { userId: user_id, roomId: room_id };
}
