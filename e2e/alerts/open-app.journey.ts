/*
 * Three journeys check which messages make the web page raise a notification, and when it takes
 * them away again. An init script wraps the service worker's showNotification and reports each
 * alert to a list in the test process, which the tests poll. It takes effect only on a page load,
 * so each test loads a page after listenForAlerts and before the messages it judges. What is still
 * on display is asked of the browser separately.
 */
import type { Page } from "@playwright/test";
import { cardOf, request } from "../cards/cards.ts";
import { type Account, callApi } from "../harness/accounts.ts";
import { findChromium } from "../harness/findChromium.ts";
import { holdSyncs } from "../harness/holdSyncs.ts";
import { expect, signOut, test } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { fill, markRead, openChat } from "../timeline/timeline.ts";

// The headless shell has no notifications.
test.use({ launchOptions: { executablePath: findChromium() } });

interface Alert {
  title: string;
  body?: string;
  tag?: string;
  renotify?: boolean;
}

/** Every alert that the page has shown from its next load on. Asked afterwards, the browser sometimes leaves one out. */
async function listenForAlerts(page: Page): Promise<Alert[]> {
  // The list lives in the test process, so it outlasts reloads and navigation. It is returned
  // empty and grows later; callers keep this one array and poll it.
  const alerts: Alert[] = [];
  await page.exposeFunction("noteAlert", (alert: Alert) => void alerts.push(alert));
  await page.addInitScript(() => {
    // A blank page has none.
    const worker = globalThis.ServiceWorkerRegistration?.prototype;
    const show = worker?.showNotification;
    if (!show) return;
    // A plain function, because `this` must be the registration on which the page made the call.
    // The alert is noted after the browser has taken it, so a rejected one leaves no entry.
    worker.showNotification = async function (title, options) {
      await show.call(this, title, options);
      const { body, tag, renotify }: Omit<Alert, "title"> = options ?? {};
      Reflect.get(window, "noteAlert")({ title, body, tag, renotify });
    };
  });
  return alerts;
}

/** What the alerts say that are still there. */
const onScreen = (page: Page): Promise<string[]> =>
  page.evaluate(async () => (await (await navigator.serviceWorker.ready).getNotifications()).map(({ body }) => body));

test("asks once for alerts, shows what concerns the user, and opens the chat from there", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann", { alertsQuestion: true }), peer("bo")]);
  const { page } = ann;
  const chat = await room([ann, bo], { direct: true });
  const group = await room([bo, ann, await peer("cy")], { name: "Harbour" });
  const quiet = [await room([bo, ann], { name: "Pier" }), await room([bo, ann], { name: "Quay" })];
  await expect(page.getByTestId("notification-prompt")).toBeVisible();
  // Granted before the click, so that the browser's own question, which the test couldn't answer,
  // doesn't come up.
  await page.context().grantPermissions(["notifications"]);
  await page.getByTestId("button-notification-prompt-enable").click();
  await expect(page.getByTestId("notification-prompt")).toBeHidden();

  const alerts = await listenForAlerts(page);
  // Leaving the app means that the eight messages, four in each quiet room, are written while no
  // page of it runs. They then arrive together with the first sync.
  await page.goto("about:blank");
  for (const text of ["While", "you", "were", "away"]) for (const roomId of quiet) await bo.say(roomId, text);
  await page.goto("/chats");
  // What comes with the first sync is no news.
  for (const roomId of quiet) await expect(page.getByTestId(`room-${roomId}`)).toContainText("away");
  await page.getByTestId(`room-${chat}`).click();
  await bo.say(chat, "You are looking at this");
  await expect(page.getByText("You are looking at this").last()).toBeVisible();
  await bo.say(group, "**Low** water at noon");
  // In a group the title is the room and the body starts with the sender, with the Markdown
  // asterisks gone. The whole list is compared, so an alert for the eight earlier messages or for
  // the open chat would fail here.
  const first = { title: "Harbour", body: `${bo.username}: Low water at noon`, tag: group, renotify: true };
  await expect.poll(() => alerts).toEqual([first]);
  const eventId = await bo.say(group, "No, at one");
  // With the same tag it takes the place of the first.
  await expect.poll(() => alerts).toEqual([first, { ...first, body: `${bo.username}: No, at one` }]);

  await page.getByTestId("icon-nav-settings").click();
  await expect(page.getByRole("dialog", { name: "Settings" })).toBeVisible();
  // Plays the part of the service worker after a click on the notification, by handing the page
  // the message directly. Settings is open at that moment, so the page has to close it as well as
  // find the event.
  await page.evaluate((data) => navigator.serviceWorker.dispatchEvent(new MessageEvent("message", { data })), {
    type: "notification-click",
    roomId: group,
    eventId,
  });
  await expect(page.getByTestId("timeline-scroll").getByText("No, at one")).toBeInViewport();
  await expect(page.getByRole("dialog")).toHaveCount(0);
  await expect.poll(() => onScreen(page)).toEqual([]);

  await page.context().setOffline(true);
  await expect(page.getByTestId("network-status")).toBeVisible();
  // Unlike what comes with the first sync, a message missed while offline is news once the line is
  // back. In a direct chat the title is the sender, and the body doesn't repeat the name.
  await bo.say(chat, "May I?");
  await page.context().setOffline(false);
  await expect.poll(() => alerts.at(-1)).toEqual({ title: bo.username, body: "May I?", tag: chat, renotify: true });

  await page.getByTestId("icon-nav-settings").click();
  await page.getByTestId("switch-notification-text").click();
  await page.keyboard.press("Escape");
  // Another chat has to be open, since a message in the one on screen raises no alert.
  await page.getByTestId(`room-${group}`).click();
  await bo.say(chat, "The code is 1234");
  await expect.poll(() => alerts.at(-1)).toMatchObject({ title: bo.username, body: "New message", tag: chat });
  // Just one is left, because "New message" carries the same tag as "May I?" and took its place.
  await expect.poll(() => onScreen(page)).toEqual(["New message"]);

  await signOut(page);
  await expect(page.getByRole("heading", { name: "Sign in" })).toBeVisible();
  // Asked once, without polling: the alerts must be gone by the time the sign-in heading shows.
  expect(await onScreen(page)).toEqual([]);
});

test("a laptop that wakes tells once, with one sound, of what nobody has read yet", async ({
  person,
  peer,
  room,
  homeserver,
}) => {
  const [ann, bo] = await Promise.all([person("ann", { permissions: ["notifications"] }), peer("bo")]);
  const { page } = ann;
  const group = (name: string, encrypted = false) => room([bo, ann], { name, encrypted });
  // These three get messages that ann has read elsewhere, each marked in a different way: by a
  // receipt, by a marker for one thread, and by a marker for all threads of a chat. The three in
  // `unread` stay unread.
  const [readChat, readThread, markedChat] = [await group("Pier"), await group("Quay"), await group("Lock")];
  const unread = [await group("Tides"), await group("Secrets", true), await group("Plans", true)];
  const [rootId, markedRootId] = [await bo.say(readThread, "Paint"), await bo.say(markedChat, "Ropes")];
  const put = ({ accessToken: token }: Account, path: string, body: object) =>
    callApi(homeserver.url, path, { method: "PUT", token, body });
  const mark = (roomId: string, type: string, body: object) =>
    put(ann, `/user/${encodeURIComponent(ann.userId)}${roomPath(roomId)}/account_data/com.wyndlark.${type}`, body);
  const alerts = await listenForAlerts(page);
  await page.addInitScript(() => {
    const { play } = HTMLMediaElement.prototype;
    // Sounds go into the same list as the alerts, with an empty title, so that one comparison
    // covers both.
    HTMLMediaElement.prototype.play = function () {
      Reflect.get(window, "noteAlert")({ title: "", body: "a sound" });
      return play.call(this);
    };
  });
  await page.reload();
  // The new name showing up proves that the reloaded page is syncing before its syncs are held.
  await put(bo, `${roomPath(readChat)}/state/m.room.name`, { name: "Old Pier" });
  await expect(page.getByTestId(`room-${readChat}`)).toContainText("Old Pier");

  const wake = await holdSyncs(page, () => markRead(homeserver.url, bo, readThread, rootId));
  // The inner call runs first: bo writes, then ann's receipt for that message is set, all while
  // her page hears nothing.
  await markRead(homeserver.url, ann, readChat, await bo.say(readChat, "Read on the phone"));
  await bo.sayInThread(readThread, rootId, "Read there, too");
  await bo.sayInThread(markedChat, markedRootId, "Marked as read with its chat");
  await mark(readThread, `thread_read.${rootId}`, { ts: Date.now() });
  await mark(markedChat, "threads_read", { since: Date.now() });
  // So many that decrypting them takes a while.
  for (const roomId of unread) await fill(bo, roomId, 15);
  const devTools = await page.context().newCDPSession(page);
  // Six times slower, so that the two encrypted rooms are ready well after the plain one. Alerts
  // that didn't wait for each other would then bring more than one sound.
  await devTools.send("Emulation.setCPUThrottlingRate", { rate: 6 });
  wake();
  const said = () => alerts.map(({ title, body }) => `${title} ${body}`.trim());
  const latest = (name: string) => `${name} ${bo.username}: Note 14`;
  await expect.poll(said).toEqual(expect.arrayContaining(["Tides", "Secrets", "Plans"].map(latest)));
  // This message marks the end of the waking: whatever stands before it in the list belongs to the
  // held sync. Without it, a late second sound could go unnoticed.
  const last = `Tides ${bo.username}: Good morning`;
  await bo.say(unread[0] ?? "", "Good morning");
  await expect.poll(said).toContain(last);
  const atOnce = said().slice(0, said().indexOf(last));
  // Three alerts for 45 messages, each with the last of its room, and a single sound. Sorting
  // makes the order of arrival irrelevant; "a sound" comes last because capitals sort before small
  // letters.
  expect(atOnce.toSorted()).toEqual([latest("Plans"), latest("Secrets"), latest("Tides"), "a sound"]);
});

test("with nobody at the desk, an open chat calls the user when it names or asks them", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann", { permissions: ["notifications"] }), peer("bo")]);
  const { page } = ann;
  const roomId = await room([bo, ann], { name: "Harbour" });
  const alerts = await listenForAlerts(page);
  // Installed before the reload, so that the timers the app starts while loading run on this clock
  // and can be moved forward.
  await page.clock.install();
  await page.reload();
  await openChat(page, roomId);
  const naming = { "m.mentions": { user_ids: [ann.userId] } };
  // Waiting for the text makes sure the page has each message before the next step, so a missing
  // alert can't be explained by a late message.
  const hear = async (text: string, more?: object) => {
    await bo.say(roomId, text, more);
    await expect(page.getByTestId("conversation").getByText(text)).toBeVisible();
  };
  await hear("You are looking at this", naming);
  await hear("At this, too");
  // The page gathers news for a moment before it decides. The leap would mix that up with the user's leaving.
  await page.clock.runFor(2000);
  // A leap of 121 seconds without any input, after which the page takes the user to be away. The
  // chat stays open, and still only the message that names ann raises an alert.
  await page.clock.fastForward("02:01");
  await hear("It goes on for long");
  await hear("Ann, are you there?", naming);
  await expect.poll(() => alerts.map(({ body }) => body)).toEqual([`${bo.username}: Ann, are you there?`]);
  await bo.send(roomId, cardOf(request("Set sail?", ann)));
  await expect.poll(() => onScreen(page)).toEqual(["Set sail?"]);

  // Moving the mouse counts as coming back, which clears the alerts. The total then stays at two,
  // the mention and the card, although "There you are" names ann again.
  await page.mouse.move(300, 300);
  await expect.poll(() => onScreen(page)).toEqual([]);
  await hear("There you are", naming);
  await hear("Well?");
  expect(alerts).toHaveLength(2);
});
