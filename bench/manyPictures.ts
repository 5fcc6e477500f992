/*
 * Registers one account and fills one room of its own with 500 pictures. The same bytes are
 * uploaded anew for each message, and every step waits for the one before, so the pictures stand
 * in the order of their uploads.
 */
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { callApi } from "../e2e/harness/accounts.ts";
import { uploadFile } from "../e2e/harness/peerFiles.ts";
import { roomPath } from "../e2e/harness/room.ts";
import type { Seed } from "./seed.ts";

/** Somebody with one chat, full of pictures. Each is named after its media ID. */
export const COLLECTOR = { username: "collector", password: "correct horse battery" };
export const ALBUM = "Album";
export const PICTURE_COUNT = 500;

export const manyPictures: Seed = {
  recipe: import.meta.filename,
  async fill({ url: origin }) {
    const registration = { body: { ...COLLECTOR, auth: { type: "m.login.dummy" } } };
    const { access_token: token } = await callApi<{ access_token: string }>(origin, "/register", registration);
    const room = await callApi<{ room_id: string }>(origin, "/createRoom", { token, body: { name: ALBUM } });
    const bytes = await readFile(join(import.meta.dirname, "../public/brand/png/icon/mark-192.png"));
    for (let index = 0; index < PICTURE_COUNT; index++) {
      const { url = "" } = await uploadFile(origin, token, bytes, "image/png", false);
      const body = { msgtype: "m.image", body: url.replace(/.*\//, ""), url, info: { w: 192, h: 192 } };
      // The index serves as transaction ID. It has to differ between messages, since the server
      // takes a repeated one for the same request.
      await callApi(origin, `${roomPath(room.room_id)}/send/m.room.message/${index}`, { method: "PUT", token, body });
    }
  },
};
