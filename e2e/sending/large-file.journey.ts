/*
 * Uploads 100 MB to a server of its own that allows 200 MB, and breaks the upload off twice: first
 * by a dropped connection, then by a reload. The bytes that arrive must equal those written to
 * disk.
 */
import { randomBytes } from "node:crypto";
import { rm, writeFile } from "node:fs/promises";
import { mergeTests } from "@playwright/test";
import { expect as usualExpect } from "../harness/journey.ts";
import { test as ownServer } from "../harness/ownHomeserver.ts";
import { expectArrived, isUpload, row, test as chatOfTwo, unsentCount, write } from "./chatOfTwo.ts";

const test = mergeTests(chatOfTwo, ownServer);
const expect = usualExpect.configure({ timeout: 60_000 });
test.use({ synapse: { max_upload_size: "200M" } });

test("100 MB arrive whole, through a cut connection and a reload in the middle of the upload", async ({
  chat,
  fault,
}, testInfo) => {
  const { page, bo, roomId } = chat;
  const bytes = randomBytes(100_000_000);
  const path = testInfo.outputPath("survey.bin");
  await writeFile(path, bytes);
  await page.locator("form.composer input[type=file]").setInputFiles(path);
  await expect(page.getByTestId("waiting-attachment")).toHaveCount(1);

  // While the front holds an upload, the browser has sent as much of it as the line takes, and waits with the rest.
  const held: ((verdict: "drop") => void)[] = [];
  const undo = fault((request) => (isUpload(request) ? new Promise((cut) => held.push(cut)) : undefined));
  await write(page, "caption");
  await expect.poll(() => held.length).toBe(1);
  // With the original gone before the first upload is cut, the second try can't go back to it and
  // needs what the page has kept.
  await rm(path);
  held[0]?.("drop");
  await expect.poll(() => held.length).toBe(2);
  await expect(row(page, "survey.bin")).toContainText("Uploading");

  // The caption counts as one text and survey.bin as one file. Both must be stored before the
  // reload, which wipes the page's memory.
  await expect.poll(() => unsentCount(page)).toBe(2);
  undo();
  await page.reload();
  held[1]?.("drop");
  await expectArrived(chat, ["survey.bin", "caption"]);
  const { content } = await bo.waitFor(roomId, "survey.bin");
  expect((await bo.download(content)).equals(bytes)).toBe(true);
});
