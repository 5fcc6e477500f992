/*
 * Feeds the list with malformed messages, names, account records and kept entries, and checks that
 * it goes on working. A stranger posts in a clear and in an encrypted room, while a calm chat with
 * Bo shows after each round that updates still arrive. Then the kept list is spoilt and the app
 * started on it. Errors, connections to a second server and a flag that injected markup would set
 * are gathered on the way and must be empty at the end.
 */
import { EventType } from "matrix-js-sdk";
import { expect, expectChats } from "../harness/journey.ts";
import { longestTask } from "../harness/longestTask.ts";
import { test } from "../harness/secondServer.ts";
import { accountData, badgeOf, keptList, keptListKey, rowOf } from "./chatList.ts";

/**
 * Fields of the wrong kind, such as a number as title text and a string for the list of options.
 */
const CARD = { v: 1, kind: "choice", id: "abcde", title: { text: 1 }, options: "AB", asks: 7, expires_at: "soon" };
/**
 * Ends in text, so a pattern for white space at the end fails anew from each of the 20,000 breaks,
 * which would show as a long task.
 */
const LINE_BREAKS = `${"\n".repeat(20_000)}-x`;
/**
 * Markup, a placeholder and a nested translation in one name, each of which must appear as plain
 * text. If the image were ever built, its error handler would set window.broken.
 */
const NAME = `<img src=x onerror="window.broken=1"><b>{{name}}</b>$t(chats.delete) ${"W".repeat(20_000)}`;

/** Each with what the row then says. */
const MESSAGES: [content: Record<string, unknown>, preview: string | RegExp][] = [
  [{ msgtype: "m.audio", body: { length: 1 }, info: "long", "org.matrix.msc1767.audio": [] }, /Voice message\d+$/],
  [{ msgtype: "m.text", body: "No card", "com.wyndlark.request": CARD }, "No card"],
  [{ msgtype: "m.file", body: ["a"], info: null, filename: 7 }, /File\d+$/],
  [{ msgtype: "m.text", body: `Many lines${LINE_BREAKS}` }, "Many lines"],
  [{ msgtype: "m.video", body: 7, info: { duration: "9" } }, /Video\d+$/],
];

test("nothing that a stranger posts or the account holds stops the list", async ({
  person,
  peer,
  room,
  browser,
  secondServer,
}) => {
  const [ann, bo, mal] = await Promise.all([person("ann"), peer("bo"), peer("mal")]);
  const { page } = ann;
  const server = bo.client.baseUrl;
  const errors: string[] = [];
  page.on("pageerror", (error) => errors.push(String(error.stack)));
  // These failures are logged rather than thrown, so "pageerror" alone would miss them.
  page.on("console", (line) => line.text().includes("Error updating rooms") && errors.push(line.text()));
  const calm = await room([ann, bo], { name: "Calm" });
  const picture = { type: EventType.RoomAvatar, state_key: "", content: { url: `https://${secondServer.host}/a.png` } };
  const name = { type: EventType.RoomName, state_key: "", content: { name: NAME } };
  const create = { initial_state: [picture, name], creation_content: { tamsel_pending_invitee: bo.userId } };
  const hostile: string[] = [];
  let said = 0;

  async function expectCalmRowRight(): Promise<void> {
    said += 1;
    await bo.say(calm, `Calm message ${said}`);
    await expect(rowOf(page, calm)).toContainText(`Calm message ${said}`);
    // Ann never opens this chat, so its badge equals the number of messages said: 1 and 2 in the
    // loop, 3 after the reload.
    await expect(badgeOf(page, calm)).toHaveText(String(said));
  }

  const longest = await longestTask(browser, page, async () => {
    // A text where a list belongs, entries that are no room IDs, and an empty user ID.
    await accountData(server, ann, "m.direct", { [bo.userId]: "no list", [mal.userId]: [7, null, {}], "": null });
    await accountData(server, ann, "com.wyndlark.folders", { folders: [null, 7, { id: 1, name: {}, rooms: "all" }] });
    await mal.client.createRoom({ initial_state: create.initial_state, invite: [ann.userId], is_direct: true });
    for (const encrypted of [false, true]) {
      const roomId = await room([mal, ann, bo], { encrypted, create });
      hostile.push(roomId);
      for (const [content, preview] of MESSAGES) {
        // The server itself turns down a message whose body is no text, unless it is encrypted.
        const sent = await mal.send(
          roomId,
          encrypted || typeof content.body === "string" ? content : { ...content, body: "" },
        );
        await expect(rowOf(page, roomId)).toContainText(preview);
        await mal.say(roomId, "* edit", {
          "m.new_content": "text",
          "m.relates_to": { rel_type: "m.replace", event_id: sent },
        });
        await mal.edit(roomId, sent, { msgtype: 7, body: [], info: 0, "com.wyndlark.request": CARD });
      }
      // A break takes two bytes in JSON, so 30,000 come to 60,000, under Matrix's limit of 65,536
      // for an event. Encryption adds about a third through base64: 20,000 breaks grow from 40,000
      // bytes to over 53,000.
      await mal.say(roomId, `The end${encrypted ? LINE_BREAKS : "\n".repeat(30_000)}`);
      await expect(rowOf(page, roomId)).toContainText("The end");
      // Three people are in the room, so it counts as a group although its creation names Bo as if
      // it were a direct chat.
      await expect(rowOf(page, roomId).getByTestId("group-mark")).toBeVisible();
      await expectCalmRowRight();
    }
    await rowOf(page, hostile[0] ?? "").click({ button: "right" });
    await page.getByRole("button", { name: "Delete chat" }).click();
    await expect(page.getByRole("dialog")).toContainText("<b>{{name}}</b>$t(chats.delete)");
    await page.keyboard.press("Escape");
  });
  expect(longest).toBeLessThan(200);

  await expect.poll(() => keptList(ann)).toContain("The end");
  const kept: object[] = JSON.parse(await keptList(ann));
  const wrong = {
    unreadCount: "9",
    lastActivity: 1e99,
    avatarUrl: picture.content.url,
    lastMessage: { text: {}, call: 1, sealed: "?" },
  };
  // The spoilt entries come before the real ones, so a reader that gives up at the first would
  // lose every chat.
  const spoilt = [null, 7, { roomId: {} }, { roomId: "!gone", name: "Gone", ...wrong }, ...kept];
  // Runs before the app's own scripts at the next load, so the app finds this list in place of its
  // own.
  await page.addInitScript(([key, list]) => localStorage.setItem(key, list), [
    keptListKey(ann),
    JSON.stringify(spoilt),
  ] as const);
  // A server may refuse such a path, a link inside the app reaches it all the same.
  await page.addInitScript(() => history.replaceState(null, "", "/chats/%E0%A4%A"));
  await page.reload();
  await expectChats(page);
  await expectCalmRowRight();
  for (const roomId of hostile) await expect(rowOf(page, roomId)).toContainText("The end");
  // This chat exists in the spoilt list alone, so the first sync has to clear it away.
  await expect(rowOf(page, "!gone")).toBeHidden();

  // Room IDs begin with "!", so this says that no room was filed as a direct chat.
  expect(JSON.stringify(await accountData(server, ann, "m.direct"))).not.toContain("!");
  expect(await page.evaluate(() => "broken" in window)).toBe(false);
  // Compared as one object, so that a failure shows the errors and the connections together.
  expect({ errors, connections: secondServer.connections() }).toEqual({ errors: [], connections: 0 });
});
