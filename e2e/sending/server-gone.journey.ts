/*
 * Writes and attaches while the server is stopped or the browser is offline, and checks what is
 * delivered once the line is back. The server's limit of 1 MB serves the tests on files that are
 * too large, whether the page knows the limit when the file is chosen or learns of it only later.
 */
import { writeFile } from "node:fs/promises";
import { mergeTests } from "@playwright/test";
import { expect } from "../harness/journey.ts";
import { test as ownServer } from "../harness/ownHomeserver.ts";
import { attach, expectArrived, row, rows, test as chatOfTwo, textFile, unsentCount, write } from "./chatOfTwo.ts";

const test = mergeTests(chatOfTwo, ownServer);
test.use({ synapse: { max_upload_size: "1M" } });

test("what is written while the server is gone arrives in order, also from a closed page", async ({
  chat,
  ownHomeserver,
}) => {
  await ownHomeserver.stop();
  await write(chat.page, "one");
  await expect(row(chat.page, "one")).toContainText("Failed to send");
  await attach(chat.page, textFile("a.txt"));
  await write(chat.page, "two");
  await expect.poll(() => unsentCount(chat.page)).toBe(3);

  const address = chat.page.url();
  await chat.page.close();
  // A new page in the same context shares localStorage and IndexedDB with the closed one, but not
  // its memory. It is loaded while the server is still down, so the first three messages can come
  // only from storage.
  const page = await chat.page.context().newPage();
  await page.goto(address);
  await ownHomeserver.start();
  await write(page, "three");
  await expectArrived({ ...chat, page }, ["one", "a.txt", "two", "three"]);
  await expect(rows(page)).toHaveText([/Ahoy/, /one/, /a\.txt/, /two/, /three/]);
});

test("a file over the server's limit is turned down with both sizes", async ({ chat: { page } }) => {
  // One byte over the limit: 1,048,577 bytes. The dialog rounds this up to 2 MB, so that the two
  // sizes it names differ.
  const file = { name: "film.mp4", mimeType: "video/mp4", buffer: Buffer.alloc(2 ** 20 + 1) };
  await page.locator("form.composer input[type=file]").setInputFiles(file);
  const dialog = page.getByTestId("dialog-file-too-large");
  await expect(dialog).toContainText("This video is 2 MB. You can send files up to 1 MB.");
  await dialog.getByRole("button", { name: "OK" }).click();
  await expect(dialog).toBeHidden();
  await expect(page.getByTestId("waiting-attachment")).toHaveCount(0);
});

test("a file that proves too large only once the line is back is turned down, and the chat goes on", async ({
  chat,
}, testInfo) => {
  const { page, bo, roomId } = chat;
  const path = testInfo.outputPath("dump.bin");
  await writeFile(path, Buffer.alloc(20 * 2 ** 20));
  // The server has never named its limit.
  await page.route("**/media/config", (route) => route.abort());
  await page.reload();
  await expect(row(page, "Ahoy")).toBeVisible();
  await page.context().setOffline(true);
  await page.locator("form.composer input[type=file]").setInputFiles(path);
  await expect(page.getByTestId("waiting-attachment")).toHaveCount(1);
  await write(page, "caption");
  await page.unroute("**/media/config");
  await page.context().setOffline(false);
  // The file was chosen first, yet the caption arrives alone: a refused file must not block what
  // was written after it.
  await expect.poll(() => bo.texts(roomId)).toEqual(["Ahoy", "caption"]);
  await expect(page.getByTestId("dialog-file-too-large")).toContainText("20 MB");
  await expect(row(page, "dump.bin")).toContainText("Too large for the server");
});
