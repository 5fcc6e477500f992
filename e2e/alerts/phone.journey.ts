/*
 * Drives the app through a simulated phone bridge, whose answers the tests set and whose calls
 * they read back. The first journey compares the pushers at the homeserver with the user's switch
 * and the phone's permission. The next two cover the way to the phone's settings and the tap on a
 * notification. The last holds, ages and cuts off syncs to tell fresh messages from late ones.
 */
import type { Route } from "@playwright/test";
import { type Account, callApi } from "../harness/accounts.ts";
import { holdSyncs } from "../harness/holdSyncs.ts";
import { expect, test } from "../harness/journey.ts";
import { markRead } from "../timeline/timeline.ts";

interface Pusher {
  app_id: string;
  pushkey: string;
  profile_tag: string;
}

async function pushersOf(origin: string, { accessToken: token }: Account): Promise<string[]> {
  const { pushers } = await callApi<{ pushers: Pusher[] }>(origin, "/pushers", { method: "GET", token });
  // Shortens each pusher to one line, so "com.wyndlark.im.android.emas" with the key "k" becomes
  // "android.emas k". Sorting makes the server's order irrelevant, and "android of" comes before
  // "android.emas" because a space sorts before a dot.
  return pushers.map(({ app_id, pushkey }) => `${app_id.replace("com.wyndlark.im.", "")} ${pushkey}`).toSorted();
}

test("the phone is registered for pushes as long as its owner wants alerts", async ({ person, homeserver }) => {
  const ann = await person("ann", { bridge: "android" });
  const { page, bridge } = ann;
  const pushers = () => pushersOf(homeserver.url, ann);
  // A second phone of the same account, with the same app id but another key. It has to survive
  // every step below, so the app may remove no pusher but its own.
  await callApi(homeserver.url, "/pushers/set", {
    token: ann.accessToken,
    body: {
      kind: "http",
      app_id: "com.wyndlark.im.android",
      pushkey: "of another phone",
      profile_tag: "OTHER",
      app_display_name: "Wyndlark",
      device_display_name: "Old phone",
      lang: "en",
      append: true,
      data: { url: "http://localhost/_matrix/push/v1/notify" },
    },
  });
  await expect.poll(pushers).toEqual([`android ${bridge.pushToken}`, "android of another phone"]);
  const newer = { token: `newer-${bridge.pushToken}`, service: "emas" };
  // The answer changes before the event is sent, so that the app gets the new token whichever way
  // it learns of it, also after the reload further down. The service shows up as a suffix of the
  // app id.
  bridge.answer("Push.getToken", () => newer);
  await bridge.emit("Push.token", newer);
  await expect.poll(pushers).toEqual(["android of another phone", `android.emas ${newer.token}`]);

  await page.goto("/settings/notifications");
  const alerts = page.getByTestId("switch-notifications");
  await alerts.click();
  await expect.poll(pushers).toEqual(["android of another phone"]);
  // Two quick changes of mind: the last one counts.
  await alerts.click();
  // Starting from off, the three clicks mean on, off, on. A removal that finishes late must not
  // undo the last registration.
  await alerts.click();
  await alerts.click();
  await expect.poll(pushers).toEqual(["android of another phone", `android.emas ${newer.token}`]);

  // Refused in the phone's settings, and allowed there again.
  bridge.answer("Push.checkPermissions", () => ({ notifications: "denied" }));
  await page.reload();
  await page.getByTestId("button-open-android-settings").click();
  await expect.poll(() => bridge.calls("Push.openSettings")).toHaveLength(1);
  await expect.poll(pushers).toEqual(["android of another phone"]);
  bridge.answer("Push.checkPermissions", () => ({ notifications: "granted" }));
  // Stands for the user's return from the phone's settings. The page is not reloaded, so it has to
  // ask for the permission again on focus, and the pusher comes back without a click on the
  // switch.
  await page.evaluate(() => window.dispatchEvent(new Event("focus")));
  await expect(alerts).toBeChecked();
  await expect.poll(pushers).toEqual(["android of another phone", `android.emas ${newer.token}`]);
});

test("an iPhone that refuses alerts leads to its settings", async ({ person }) => {
  const { page, bridge } = await person("ann", { bridge: "ios" });
  bridge.answer("Push.checkPermissions", () => ({ notifications: "denied" }));
  await page.goto("/settings/notifications");
  await page.getByTestId("button-open-ios-settings").click();
  await expect.poll(() => bridge.calls("Push.openSettings")).toHaveLength(1);
});

test("a tap on a notification opens its message, also in a thread", async ({ person, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann", { bridge: "ios" }), peer("bo")]);
  const roomId = await room([bo, ann], { name: "Harbour" });
  const rootId = await bo.say(roomId, "Tides");
  const eventId = await bo.sayInThread(roomId, rootId, "Low water at noon");
  // The app must know the room before the tap arrives, so the test waits for its row.
  await expect(ann.page.getByTestId(`room-${roomId}`)).toBeVisible();
  await ann.bridge.emit("Push.open", { roomId, eventId, threadId: rootId });
  await expect(ann.page.getByTestId("thread-scroll").getByText("Low water at noon")).toBeInViewport();
  await expect.poll(() => ann.bridge.calls("Push.setActiveRoom").at(-1)).toEqual({ roomId });
  expect(ann.bridge.calls("Push.setSession").at(-1)).toMatchObject({ userId: ann.userId });
});

/** The messages in a sync's answer have waited at the server for an hour. */
async function ageMessages(route: Route): Promise<void> {
  const response = await route.fetch();
  // Rewrites every age in the answer to 3,600,000 milliseconds, one hour. Status and headers stay
  // those of the real response.
  await route.fulfill({ response, body: (await response.text()).replaceAll(/"age":\d+/g, '"age":3600000') });
}

test("the phone app says nothing anew of what came while it slept or had no line", async ({
  person,
  peer,
  room,
  homeserver,
}) => {
  const [ann, bo] = await Promise.all([person("ann", { bridge: "android" }), peer("bo")]);
  const { page, bridge } = ann;
  const roomId = await room([bo, ann], { direct: true, encrypted: false });
  const row = page.getByTestId(`room-${roomId}`);
  await expect(row).toBeVisible();
  const shown = () => bridge.calls("Push.show").map((alert) => (alert as { body: string }).body);

  const lastId = await bo.say(roomId, "Good night");
  await expect.poll(shown).toEqual(["Good night"]);
  // Until wake() is called the page gets no sync, as if the phone slept, while bo goes on writing.
  const wake = await holdSyncs(page, () => markRead(homeserver.url, bo, roomId, lastId));
  await bo.say(roomId, "Asleep?");
  // From here on, the phone's clock is also ahead of the server's.
  await page.evaluate(() => {
    // The original is taken out first, or the new function would call itself. From now on a
    // comparison of a message's server time with the phone's clock would make fresh messages look
    // an hour old, yet "Good morning" must still be shown.
    const { now } = Date;
    Date.now = () => now() + 3600_000;
  });
  wake();
  await expect(row).toContainText("Asleep?");
  const morningId = await bo.say(roomId, "Good morning");
  await expect.poll(() => shown().at(-1)).toBe("Good morning");

  await page.route("**/sync?*", ageMessages);
  // The sync already waiting was sent before the route existed. The receipt makes it end, and the
  // next request is the first to pass through ageMessages; only then may "An hour ago" be written.
  // The wait starts before the receipt so that the request can't slip by.
  const nextSync = page.waitForRequest("**/sync?*");
  await markRead(homeserver.url, bo, roomId, morningId);
  await nextSync;
  const oldId = await bo.say(roomId, "An hour ago");
  await expect(row).toContainText("An hour ago");
  await page.unroute("**/sync?*", ageMessages);

  // Listening starts before the line is cut, or the failure could come too early to be seen.
  const lineLost = page.waitForEvent("requestfailed", (one) => one.url().includes("/sync?"));
  await page.context().setOffline(true);
  // The sync under way still gets its answer.
  await markRead(homeserver.url, bo, roomId, oldId);
  await lineLost;
  await bo.say(roomId, "Hello?");
  await bo.say(roomId, "No line?");
  await page.context().setOffline(false);
  await expect(row).toContainText("No line?");
  await bo.say(roomId, "There you are");
  await expect.poll(() => shown().at(-1)).toBe("There you are");
  // "Asleep?", "An hour ago", "Hello?" and "No line?" all reached the chat list but are missing
  // here. Each was followed by a shown message, so a late alert for one of them would have turned
  // up.
  expect(shown()).toEqual(["Good night", "Good morning", "There you are"]);
});
