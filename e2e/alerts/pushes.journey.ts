/*
 * Follows pushes from the homeserver's rules to a message readable on the phone. Bob's choices,
 * stored as account data, have to become an ordered list of push rules before ann writes in three
 * rooms. The pushes that arrive are compared with what those rules let through. Then a client that
 * got nothing but the push and the key handed over the bridge decrypts the last message, and
 * leaving the room has to make the phone forget its keys.
 */
import { MatrixEvent } from "matrix-js-sdk";
import type { Push } from "../../deployment/services/pushGateway.ts";
import { callApi } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { onServer } from "../rooms/steps.ts";
import { choose, write } from "../sending/chatOfTwo.ts";

interface Rules {
  global: Record<"override" | "underride", { rule_id: string; default: boolean }[]>;
}

/**
 * Account data types: the first maps a thread's root id to a choice such as "on", the second lists
 * the rooms of which the user wants to hear everything.
 */
const FOLLOWS = "im.wyndlark.thread_follows";
const ALL_CHATS = "im.wyndlark.all_chats";

test("of an encrypted group only what concerns somebody reaches their phone, which can read it", async ({
  person,
  peer,
  room,
  front,
  homeserver,
}) => {
  const [bob, ann, cy] = await Promise.all([person("bob", { bridge: "android" }), person("ann"), peer("cy")]);
  const group = await room([cy, ann, bob], { name: "Harbour" });
  const everything = await room([cy, ann, bob], { name: "Log" });
  const muted = await room([cy, ann, bob], { name: "Weather" });
  const server = onServer(homeserver.url, bob);
  const rules = async () => {
    const { global } = await callApi<Rules>(homeserver.url, "/pushrules/", { method: "GET", token: bob.accessToken });
    return global.override.filter((rule) => !rule.default).map((rule) => rule.rule_id);
  };
  await cy.say(group, "Who has the key?");
  const followed = await cy.say(group, "Tides");
  await cy.say(everything, "Monday");
  // Other clients mute a room by a rule that comes before all others.
  await callApi(homeserver.url, `/pushrules/global/override/${encodeURIComponent(muted)}`, {
    method: "PUT",
    token: bob.accessToken,
    body: { conditions: [{ kind: "event_match", key: "room_id", pattern: muted }], actions: [] },
  });
  // A mute in the chat list leaves the choice to hear of everything for later.
  await callApi(homeserver.url, `/pushrules/global/room/${encodeURIComponent(muted)}`, {
    method: "PUT",
    token: bob.accessToken,
    body: { actions: ["dont_notify"] },
  });
  await server.setData(ALL_CHATS, { rooms: [everything, muted] });
  await server.setData(FOLLOWS, { [followed]: "on" });
  // The order is part of the check, since the homeserver applies the first override rule that
  // matches. The foreign mute stands below two of the app's rules, so a mention can still get
  // through. No room.all rule exists for the muted room, although ALL_CHATS names it.
  await expect
    .poll(rules)
    .toEqual([
      "im.wyndlark.alert.through",
      "im.wyndlark.quiet",
      muted,
      "im.wyndlark.call.quiet",
      `im.wyndlark.room.all.${everything}`,
      `im.wyndlark.thread.on.${followed}`,
      "im.wyndlark.thread.for",
      "im.wyndlark.routine",
      "im.wyndlark.thread.quiet.v2",
    ]);

  const { page } = ann;
  const openChat = (roomId: string) => page.getByTestId(`room-${roomId}`).click();
  const replyIn = async (root: string, text: string) => {
    await choose(page, root, "Reply in thread");
    await expect(page.getByTestId("input-message")).toHaveCount(2);
    await write(page, text);
    await page.getByTestId("button-thread-close").click();
  };
  // Six messages, of which four should be pushed. "Not me" is in a thread bob doesn't follow, and
  // "Rain" is in the muted room without naming him.
  await openChat(group);
  await write(page, "Low water at noon");
  await replyIn("Who has the key?", "Not me");
  await replyIn("Tides", "Springs this week");
  await openChat(everything);
  await replyIn("Monday", "Wind from the north");
  await openChat(muted);
  await write(page, "Rain", `@${bob.username} bring the tarpaulin`);

  const sent = async (roomId: string, text: string) => (await cy.waitFor(roomId, text)).id;
  const last = await sent(muted, `@${bob.username} bring the tarpaulin`);
  // Pushes without an event id tell of no message and are left out.
  const pushed = () => front.pushes.filter(({ event_id }) => event_id).map(({ event_id }) => event_id);
  await expect.poll(pushed).toContain(last);
  // The mention was written last, so once its push is there the earlier ones can be judged. The
  // slice drops the pushes for cy's messages, which were sent before the rules stood.
  expect(pushed().slice(pushed().indexOf(await sent(group, "Low water at noon")))).toEqual([
    await sent(group, "Low water at noon"),
    await sent(group, "Springs this week"),
    await sent(everything, "Wind from the north"),
    last,
  ]);

  const alert = front.pushes.find(({ event_id }) => event_id === last) as Push;
  expect(alert.devices[0]).toMatchObject({
    pushkey: bob.bridge.pushToken,
    tweaks: { sound: "default", highlight: true },
    data: { default_payload: { wyndlark_user: bob.userId } },
  });
  // The page in the background hands over what the phone needs to read it.
  const stranger = await peer("phone");
  // A poll only asserts and returns no value, so the key is looked up a second time once it is
  // known to be there.
  const keys = await expect
    .poll(() => handedKey(bob.bridge.calls("AlertKeys.put"), alert.content?.session_id), { timeout: 30_000 })
    .toBeTruthy()
    .then(() => handedKey(bob.bridge.calls("AlertKeys.put"), alert.content?.session_id));
  // The session id and sender key come from the push itself, and only the session key from the
  // bridge. This account is not a member of the room, so it can read the message by the imported
  // key alone.
  await stranger.client.getCrypto()?.importRoomKeys([
    {
      algorithm: "m.megolm.v1.aes-sha2",
      room_id: muted,
      session_id: String(alert.content?.session_id),
      session_key: keys?.key ?? "",
      sender_key: String(alert.content?.sender_key),
      sender_claimed_keys: {},
      forwarding_curve25519_key_chain: [],
    },
  ]);
  const event = new MatrixEvent({ ...alert, type: "m.room.encrypted", origin_server_ts: Date.now() });
  await stranger.client.decryptEventIfNeeded(event);
  expect(event.getContent().body).toBe(`@${bob.username} bring the tarpaulin`);
  await callApi(homeserver.url, `${roomPath(muted)}/leave`, { token: bob.accessToken });
  await expect.poll(() => bob.bridge.calls("AlertKeys.forget")).toContainEqual({ roomId: muted });
});

function handedKey(calls: unknown[], sessionId: unknown): { key: string } | undefined {
  const batches = calls as { sessions: Record<string, { key: string }> }[];
  // Takes the first batch that holds the session. Without one the result is undefined, which keeps
  // the poll above going.
  return batches.map(({ sessions }) => sessions[String(sessionId)]).find(Boolean);
}
