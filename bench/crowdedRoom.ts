/*
 * Fills a homeserver with one public room and its members. The first account creates the room,
 * then a few loops side by side register the others and let them join. Accounts are registered
 * with the service token, and each later request is made in a member's name without a sign-in.
 */
import { callHomeserver } from "../deployment/homeserver/callHomeserver.ts";
import { userIdOf } from "../deployment/homeserver/synapseConfig.ts";
import { callApi } from "../e2e/harness/accounts.ts";
import type { Seed } from "./seed.ts";

/** They are all in one open room, and in no other. */
export const MEMBER_COUNT = 2000;

const NAMES = "anna bert chen dora emil fang greta hugo ida jonas ke lina max nora otto ping".split(" ");
const AT_ONCE = 4;

/**
 * The 16 names repeat and the index keeps them apart: 17 gives "bert-17".
 */
const usernameOf = (index: number) => `${NAMES[index % NAMES.length]}-${index}`;
export const memberId = (index: number) => userIdOf(usernameOf(index));

export const crowdedRoom: Seed = {
  recipe: import.meta.filename,
  async fill(homeserver) {
    const post = (index: number, path: string, body: object) =>
      callHomeserver(homeserver, `/_matrix/client/v3${path}`, { method: "POST", as: memberId(index), body });
    const register = (index: number) =>
      callApi(homeserver.url, "/register", {
        token: homeserver.serviceToken,
        body: { type: "m.login.application_service", username: usernameOf(index), inhibit_login: true },
      });

    await register(0);
    const { room_id } = await post(0, "/createRoom", { preset: "public_chat", name: "Everybody" });
    // One iterator over 1 to 1999, shared by all the loops below. Each takes the next index as
    // soon as it is free, so nobody is registered twice or left out.
    const others = Array.from({ length: MEMBER_COUNT - 1 }, (_, index) => index + 1).values();
    const letJoin = async () => {
      for (const index of others) {
        await register(index);
        await post(index, `/join/${encodeURIComponent(String(room_id))}`, {});
      }
    };
    await Promise.all(Array.from({ length: AT_ONCE }, letJoin));
  },
};
