import { callHomeserver, type HomeserverAccess } from "../deployment/homeserver/callHomeserver.ts";
import { userIdOf } from "../deployment/homeserver/synapseConfig.ts";
import { callApi } from "../e2e/harness/accounts.ts";
import type { Seed } from "./seed.ts";

/** Somebody with many chats. */
export const BUSY_ACCOUNT = { username: "busy", password: "correct horse battery" };
export const ROOM_COUNT = 1000;

const COLLEAGUES = Array.from({ length: 20 }, (_, index) => `colleague-${index + 1}`);
const MESSAGES_PER_ROOM = 4;
/** The homeserver works on one thing at a time; a few in hand keep it busy. */
const AT_ONCE = 8;

export const busyAccount: Seed = {
  recipe: import.meta.filename,
  async fill(homeserver) {
    for (const username of [BUSY_ACCOUNT.username, ...COLLEAGUES]) {
      const body = { ...BUSY_ACCOUNT, username, inhibit_login: true, auth: { type: "m.login.dummy" } };
      await callApi(homeserver.url, "/register", { body });
    }
    const rooms = Array.from({ length: ROOM_COUNT }, (_, index) => index).values();
    const makeRooms = async () => {
      for (const index of rooms) await makeRoom(homeserver, index);
    };
    await Promise.all(Array.from({ length: AT_ONCE }, makeRooms));
  },
};

/** A room of a colleague, with the busy account and in every fourth a second colleague. Every third is encrypted. */
async function makeRoom(homeserver: HomeserverAccess, index: number): Promise<void> {
  const colleagues = Array.from({ length: index % 4 === 0 ? 2 : 1 }, (_, place) =>
    userIdOf(COLLEAGUES[(index + place * 7) % COLLEAGUES.length] ?? ""),
  );
  const [creator = "", ...others] = colleagues;
  const busy = userIdOf(BUSY_ACCOUNT.username);
  const call = (as: string, path: string, body: object, method: "POST" | "PUT" = "POST") =>
    callHomeserver(homeserver, `/_matrix/client/v3${path}`, { method, as, body });

  const { room_id } = await call(creator, "/createRoom", {
    preset: "private_chat",
    name: `Project ${index + 1}`,
    invite: [busy, ...others],
  });
  const room = `/rooms/${encodeURIComponent(String(room_id))}`;
  for (const member of [busy, ...others]) await call(member, `${room}/join`, {});
  // The busy account only reads: once somebody has written, the app offers to save the backup code, at every start.
  for (let count = 0; count < MESSAGES_PER_ROOM; count++) {
    const body = { msgtype: "m.text", body: `Message ${count + 1} about project ${index + 1}` };
    const sender = colleagues[count % colleagues.length] ?? creator;
    await call(sender, `${room}/send/m.room.message/${count}`, body, "PUT");
  }
  // Encryption comes last: nobody here has the keys to write anything after it.
  if (index % 3 === 0) {
    await call(creator, `${room}/state/m.room.encryption`, { algorithm: "m.megolm.v1.aes-sha2" }, "PUT");
  }
}
