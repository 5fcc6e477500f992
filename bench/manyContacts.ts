/*
 * Registers one account and a thousand contacts, each with a room of their own that the account
 * joins. Eight workers share the contacts and collect the room IDs in one record. That record is
 * written as the account's direct chats at the very end, in a single request, because a PUT
 * replaces the whole content.
 */
import { callHomeserver, type HomeserverAccess } from "../deployment/homeserver/callHomeserver.ts";
import { userIdOf } from "../deployment/homeserver/synapseConfig.ts";
import { callApi } from "../e2e/harness/accounts.ts";
import type { Seed } from "./seed.ts";

/** Somebody who knows everybody. */
export const SOCIABLE_ACCOUNT = { username: "sociable", password: "correct horse battery" };
export const CONTACT_COUNT = 1000;

const FIRST_NAMES = "ada ben cleo dan eva finn gus hana ivo jun kai lea mia noah omar pia rosa sam tom uma".split(" ");
const AT_ONCE = 8;

/**
 * The index keeps names apart when the twenty first names repeat: 0 gives "ada-0" and 20 gives
 * "ada-20".
 */
const contactName = (index: number) => `${FIRST_NAMES[index % FIRST_NAMES.length]}-${index}`;
const OWNER = userIdOf(SOCIABLE_ACCOUNT.username);

export const manyContacts: Seed = {
  recipe: import.meta.filename,
  async fill(homeserver) {
    await register(homeserver, SOCIABLE_ACCOUNT.username);
    const direct: Record<string, string[]> = {};
    // One iterator for all workers: whoever is free takes the next name, and no name is handed out
    // twice.
    const names = Array.from({ length: CONTACT_COUNT }, (_, index) => contactName(index)).values();
    const makeContacts = async () => {
      for (const name of names) {
        await register(homeserver, name);
        direct[userIdOf(name)] = [await makeChat(homeserver, userIdOf(name))];
      }
    };
    await Promise.all(Array.from({ length: AT_ONCE }, makeContacts));
    const path = `/_matrix/client/v3/user/${OWNER}/account_data/m.direct`;
    await callHomeserver(homeserver, path, { method: "PUT", as: OWNER, body: direct });
  },
};

async function register(homeserver: HomeserverAccess, username: string): Promise<void> {
  // Everybody shares one password. Without a login the server creates no device or access token
  // for them.
  const body = { ...SOCIABLE_ACCOUNT, username, inhibit_login: true, auth: { type: "m.login.dummy" } };
  await callApi(homeserver.url, "/register", { body });
}

/** Open to join: that spares the server a thousand invitations, and the contacts don't look at it. */
async function makeChat(homeserver: HomeserverAccess, contact: string): Promise<string> {
  const post = (as: string, path: string, body: object) =>
    callHomeserver(homeserver, `/_matrix/client/v3${path}`, { method: "POST", as, body });
  const roomId = String((await post(contact, "/createRoom", { preset: "public_chat" })).room_id);
  await post(OWNER, `/rooms/${encodeURIComponent(roomId)}/join`, {});
  return roomId;
}
