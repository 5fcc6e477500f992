/*
 * Fills a homeserver with two unencrypted group chats of the same four people. The seed registers
 * them, reads one picture from disk, then builds a chat of 60 messages and one of 2100. Messages
 * go out one after another with timestamps in the past, and their kind follows from their index,
 * so a further fill gives the same sequence of texts. The ID of the latest message is carried
 * through the loop, since reactions, replies and the read markers refer to it.
 */
import { randomUUID } from "node:crypto";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { callHomeserver, type HomeserverAccess } from "../deployment/homeserver/callHomeserver.ts";
import { userIdOf } from "../deployment/homeserver/synapseConfig.ts";
import { callApi } from "../e2e/harness/accounts.ts";
import { uploadFile } from "../e2e/harness/peerFiles.ts";
import type { Seed } from "./seed.ts";

const password = "correct horse battery";
/** Somebody with one long group chat and one short one, neither encrypted. */
export const READER = { username: "reader", password };
export const WRITER = { username: "writer", password };
export const LONG_CHAT = "Long chat";
export const SHORT_CHAT = "Short chat";
export const MESSAGE_COUNT = 2100;

/**
 * Taken in turn by index modulo nine: messages 0 and 1 come from the writer, message 2 from the
 * second, and message 9 from the writer again. Some senders stand several times in a row, and the
 * first one creates the rooms.
 */
const SENDERS = ["writer", "writer", "second", "reader", "third", "third", "third", "reader", "second"];
/**
 * At 100 seconds apart, 2100 messages span about 58 hours, so the long chat runs over several
 * days.
 */
const PAUSE_MS = 100_000;
const SENTENCE = "The harbour plan needs one more look before we hand it over on Friday. ";
/**
 * The arrow is escaped because this text goes into formatted_body as HTML.
 */
const CODE =
  "export function berth(ship: Ship): number {\n  // Nearest first\n  return quays.findIndex((q) =&gt; q.free);\n}\n";

export const longChat: Seed = {
  recipe: import.meta.filename,
  async fill(homeserver) {
    let token = "";
    for (const username of new Set(SENDERS)) {
      const body = { username, password, auth: { type: "m.login.dummy" } };
      // Overwritten in each round, so the uploads below are made by the last one registered, the
      // third.
      token = (await callApi<{ access_token: string }>(homeserver.url, "/register", { body })).access_token;
    }
    const bytes = await readFile(join(import.meta.dirname, "../public/brand/png/icon/mark-192.png"));
    const upload = async () => (await uploadFile(homeserver.url, token, bytes, "image/png", false)).url;
    await makeChat(homeserver, SHORT_CHAT, 60, upload);
    await makeChat(homeserver, LONG_CHAT, MESSAGE_COUNT, upload);
  },
};

type Upload = () => Promise<string | undefined>;

async function makeChat(homeserver: HomeserverAccess, name: string, count: number, upload: Upload): Promise<void> {
  // Puts the last message one pause before now: 60 messages begin 100 minutes ago and end 100
  // seconds ago.
  const begin = Date.now() - count * PAUSE_MS;
  const call = (sender: string, path: string, body: object, method: "POST" | "PUT" = "POST") =>
    callHomeserver(homeserver, `/_matrix/client/v3${path}`, { method, as: userIdOf(sender), body });
  const [creator = "", ...others] = new Set(SENDERS);
  const { room_id } = await call(creator, "/createRoom", { name, invite: others.map(userIdOf) });
  const room = `/rooms/${encodeURIComponent(String(room_id))}`;
  // The others were just invited, and have to join before they can send.
  for (const member of others) await call(member, `${room}/join`, {});

  let latest = "";
  for (let index = 0; index < count; index++) {
    const sender = SENDERS[index % SENDERS.length] ?? creator;
    const send = (type: string, content: object) =>
      call(sender, `${room}/send/${type}/${randomUUID()}?ts=${begin + index * PAUSE_MS}`, content, "PUT");
    // Indexes 24, 49 and so on. The reaction goes out before the message of its own index and
    // doesn't change the latest ID, so the one at 24 belongs to message 23.
    if (index % 25 === 24) {
      await send("m.reaction", { "m.relates_to": { rel_type: "m.annotation", event_id: latest, key: "👍" } });
    }
    // Awaited before the next round, which keeps the room in the order of the indexes and gives a
    // reply at index 5 the ID of message 4.
    latest = String((await send("m.room.message", await contentOf(index, latest, upload))).event_id);
  }
  await call(READER.username, `${room}/read_markers`, { "m.read": latest, "m.fully_read": latest });
}

/** Half are short texts. Each says "Message" and its number. */
async function contentOf(index: number, previous: string, upload: Upload): Promise<object> {
  const title = `Message ${index + 1}`;
  const text = (more: string) => ({ msgtype: "m.text", body: `${title} ${more}`.trim() });
  const html = (more: string) => ({
    ...text(""),
    format: "org.matrix.custom.html",
    formatted_body: `<p>${title}</p>${more}`,
  });
  // Even remainders and 19 fall through to the short text; the other odd ones each have a kind of
  // their own.
  switch (index % 20) {
    case 1:
      return text(SENTENCE.repeat(6));
    case 3:
      return html(`<pre><code class="language-typescript">// ${index}\n${CODE.repeat(2)}</code></pre>`);
    case 5:
      return { ...text("Agreed."), "m.relates_to": { "m.in_reply_to": { event_id: previous } } };
    case 7: {
      // Every other picture doesn't tell its size, so that its row changes its height when it has loaded.
      const info = { mimetype: "image/png", ...(index % 40 === 7 && { w: 192, h: 192 }) };
      return { msgtype: "m.image", body: `${title}.png`, url: await upload(), info };
    }
    case 9:
      return html(`<ul><li><b>Quay</b> and <i>crane</i></li><li><code>berth()</code></li></ul><p>${SENTENCE}</p>`);
    case 11:
      return text(`See http://127.0.0.1/plans/${index}, ${userIdOf("second")}`);
    case 13:
      return html(
        `<table><tr><th>Ship</th><th>Due</th></tr>${"<tr><td>Tern</td><td>9:30</td></tr>".repeat(4)}</table>`,
      );
    case 15:
      return text("港口的方案周五之前还要再看一遍。🎉");
    case 17:
      // Index 17 or 117 gives a file, 37 gives forty lines, and 57, 77 or 97 give two.
      return index % 100 === 17
        ? { msgtype: "m.file", body: `${title}.pdf`, url: await upload(), info: { mimetype: "application/pdf" } }
        : text(`${SENTENCE}\n`.repeat(index % 100 === 37 ? 40 : 2));
    default:
      // Lengths vary from 0 to 59 characters: index 2 adds 14, while index 0 adds none and leaves
      // just "Message 1" after the trimming.
      return text(SENTENCE.slice(0, (index * 7) % 60));
  }
}
