/*
 * Shared steps for the room journeys: `onServer` talks to the homeserver as a given account, past
 * the page, while the others work the page itself. `openChatWith` builds on `search` and
 * `openRoomId`, so journeys can compare the room a page opens with what the server holds.
 */
import type { Page } from "@playwright/test";
import { ENCRYPTION_STATE } from "../../src/model/rooms/encryptionState.ts";
import { type Account, callApi } from "../harness/accounts.ts";
import { roomPath } from "../harness/room.ts";

/** What the server holds for an account. */
export function onServer(origin: string, { userId, accessToken: token }: Account) {
  const get = <Reply = Record<string, unknown>>(path: string) => callApi<Reply>(origin, path, { method: "GET", token });
  const dataPath = (type: string) => `/user/${encodeURIComponent(userId)}/account_data/${type}`;
  return {
    // A failed request gives `undefined`, whatever the cause. `rooms` below doesn't catch, so a
    // failure there isn't taken for an empty list.
    data: (type: string) => get(dataPath(type)).catch(() => undefined),
    setData: (type: string, body: object) => callApi(origin, dataPath(type), { method: "PUT", token, body }),
    rooms: async () => (await get<{ joined_rooms: string[] }>("/joined_rooms")).joined_rooms,
    state: (roomId: string, type: string, key = "") =>
      get(`${roomPath(roomId)}/state/${type}/${key}`).catch(() => undefined),
    setState: (roomId: string, type: string, key: string, body: object) =>
      callApi(origin, `${roomPath(roomId)}/state/${type}/${key}`, { method: "PUT", token, body }),
    act: (roomId: string, action: "join" | "leave" | "invite", body = {}) =>
      callApi(origin, `${roomPath(roomId)}/${action}`, { token, body }),
  };
}

/** The request for a direct chat as this app makes it. */
export const directChatFor = (invited: Account, named = invited) => ({
  invite: [invited.userId],
  is_direct: true,
  preset: "trusted_private_chat",
  creation_content: { tamsel_pending_invitee: named.userId },
  initial_state: [ENCRYPTION_STATE],
});

export async function search(page: Page, text: string) {
  await page.getByRole("textbox", { name: "Search all conversations" }).fill(text);
  return page.getByTestId("global-search-results");
}

/** Picks somebody in the search, and gives the room that opens. */
export async function openChatWith(page: Page, { userId, username }: Account): Promise<string> {
  const results = await search(page, userId);
  await results.getByRole("button", { name: `@${username}` }).click();
  // The address is read next. Until the results are gone, it could still be that of the chat
  // opened before.
  await results.waitFor({ state: "detached" });
  return await openRoomId(page);
}

export async function openRoomId(page: Page): Promise<string> {
  // The dot asks for at least one character after the slash, so the bare `/chats/` doesn't count.
  // An ID may be escaped there: `!a%3Ab` becomes `!a:b`.
  await page.waitForURL(/\/chats\/./);
  return decodeURIComponent(new URL(page.url()).pathname.slice("/chats/".length));
}

export async function openSettings(page: Page, roomId: string) {
  await page.getByTestId(`room-${roomId}`).click();
  // Looking inside this room's conversation keeps the click off the settings button of a chat that
  // was open before.
  await page.locator(`[data-room-id="${roomId}"]`).getByTestId("button-toggle-settings").click();
  return page.getByRole("dialog", { name: "Room settings" });
}
