/*
 * Follows content shared into the app from outside, either as a posted web form or through a
 * mocked native bridge, until it lies in a chat. A share first waits in the page; picking a chat
 * and pressing Send moves it on, and the peer's list of texts then tells what arrived and in which
 * order. A network fault stands until the function that fault returned is called, so where that
 * call sits among the reloads decides what could have left, and what had to be read back from
 * storage.
 */
import type { Page } from "@playwright/test";
import { expectAccessible } from "../harness/accessible.ts";
import { expect } from "../harness/journey.ts";
import { signIn } from "../harness/signIn.ts";
import { expectArrived, isSend, isUpload, test, unsentCount } from "../sending/chatOfTwo.ts";
import { postShare } from "./steps.ts";

/**
 * Filling replaces what the field holds, so a call without a note also clears one that was left
 * there.
 */
async function sendTo(page: Page, roomId: string, note = ""): Promise<void> {
  await page.getByTestId(`share-to-${roomId}`).click();
  await page.getByTestId("input-share-note").fill(note);
  await page.getByTestId("button-share-send").click();
}

test("a share waits for Send, and arrives once and in order over a cut line and a reload", async ({ chat, fault }) => {
  const { page, bo, roomId } = chat;
  // The empty file stands third of four, so the order of the others is checked across the gap it
  // leaves.
  await postShare(page, "the link", { "1.txt": "one", "2.txt": "two", "empty.txt": "", "3.txt": "three" });
  await expect(page.getByTestId("share-unreadable")).toContainText("empty.txt");
  // Four files less the empty one leave three: the first by name, and 2 more. The pattern has no
  // space after the name because the texts of neighbouring elements are read joined.
  await expect(page.getByTestId("share-what")).toHaveText(/1\.txtand 2 more/);
  await expect(page).toHaveURL(/\/chats$/);
  await expectAccessible(page);
  expect(await bo.texts(roomId)).toEqual(["Ahoy"]);
  await page.reload();
  await expect(page.getByTestId("share-what")).toHaveText(/1\.txtand 2 more/);
  // These letters lie inside Harbour in another case, so the search has to match within a word and
  // ignore case.
  await page.getByLabel("Search chats to send to").fill("ARBO");
  await expect(page.getByTestId(/^share-to-/)).toHaveCount(1);

  // The note goes along to whichever chat is chosen after all.
  const note = page.getByTestId("input-share-note");
  await page.getByTestId(`share-to-${roomId}`).click();
  await note.fill(" Look ");
  await page.keyboard.press("Escape");
  await expect(note).toBeHidden();
  // With the note closed, this second Escape is aimed at the share itself, and the question it
  // raises is answered by keeping it.
  await page.keyboard.press("Escape");
  await page.getByRole("button", { name: "Keep editing" }).click();
  await page.getByTestId(`share-to-${roomId}`).click();
  await expect(note).toHaveValue(" Look ");

  // Uploads and sends are both cut, so neither a file nor the text can get out before the mend.
  const mend = fault((request) => (isUpload(request) || isSend(request) ? "drop" : undefined));
  await page.getByTestId("button-share-send").click();
  await expect(page.getByTestId("share-sent")).toContainText("Sent to Harbour");
  // All of it has its place among the messages by then.
  await expect.poll(() => page.evaluate(() => Object.keys(localStorage).join())).not.toContain("waiting_files");
  // Three files and one text make 4.
  await expect.poll(() => unsentCount(page)).toBe(4);
  await page.reload();
  // Mending only after the reload means that the queue has to come back from storage, as nothing
  // in memory is left.
  mend();
  // The note loses its outer spaces and goes on a line above the shared text, as one message
  // behind the files.
  await expectArrived(chat, ["1.txt", "2.txt", "3.txt", "Look\nthe link"]);
  expect(String(await bo.download((await bo.waitFor(roomId, "3.txt")).content))).toBe("three");
  await expect(page.getByTestId("share-what")).toBeHidden();
});

test("a share made while signed out shows after the sign-in", async ({ page, account }) => {
  // postShare waits for a service worker in control, so a page of the app has to be open first.
  await page.goto("/login");
  await postShare(page, "for later");
  await signIn(page, account);
  await expect(page.getByTestId("share-what")).toHaveText("for later");
});

test("Android's share outlasts a reload; a text that is neither kept nor sent joins the draft", async ({
  person,
  peer,
  room,
  fault,
}) => {
  const [ann, bo] = await Promise.all([person("ann", { bridge: "android" }), peer("bo")]);
  const { page, bridge } = ann;
  const roomId = await room([ann, bo], { name: "Harbour" });
  await page.context().route("**/_capacitor_file_/**", (route) => route.fulfill({ body: "bytes" }));
  await page.getByTestId(`room-${roomId}`).tap();

  const mendSync = fault(({ path }) => (path.includes("/sync") ? "drop" : undefined));
  await page.reload();
  const files = ["a.txt", "b.txt"].map((name) => ({ path: `/cache/${name}`, name, type: "" }));
  // This comes while no sync gets through, and has to show all the same. The reload after the mend
  // then checks that it was kept.
  await bridge.emit("ShareReceiver.shared", { files });
  await expect(page.getByTestId("share-what")).toContainText("a.txt");
  mendSync();
  await page.reload();
  await sendTo(page, roomId);
  await expect.poll(() => bo.texts(roomId)).toEqual(["a.txt", "b.txt"]);
  expect(await page.evaluate(() => sessionStorage.getItem("wyndlark-pending-share"))).toBeNull();

  const box = page.getByTestId("input-message");
  await box.fill("Begun");
  // Only writes to the outbox fail. The real setItem is called with the same storage object, so
  // other keys are still kept. The change lasts until the page is loaded anew.
  await page.evaluate(() => {
    const { setItem } = Storage.prototype;
    Storage.prototype.setItem = function (key, value) {
      if (key.startsWith("wyndlark_outbox")) throw new DOMException("Full", "QuotaExceededError");
      setItem.call(this, key, value);
    };
  });
  const mend = fault((request) => (isSend(request) ? { status: 502 } : undefined));
  await bridge.emit("ShareReceiver.shared", { files: [], text: "shared words" });
  await sendTo(page, roomId);
  await expect(page.getByTestId("share-sent")).toContainText("Not sent yet");
  await expect(box).toHaveValue("Begun\nshared words");
  // Behind a file that can't go, the text never gets a try of its own.
  await bridge.emit("ShareReceiver.shared", { files: files.slice(0, 1), text: "and more" });
  await sendTo(page, roomId);
  const draft = "Begun\nshared words\nand more";
  await expect(box).toHaveValue(draft);
  mend();
  await page.getByTestId("button-send").tap();
  // The second a.txt is from the last share, whose file waited for the mend. Both shared texts
  // arrive inside the one draft and not as messages of their own.
  await expect.poll(() => bo.texts(roomId), { timeout: 30_000 }).toEqual(["a.txt", "b.txt", "a.txt", draft]);
});

test("iOS is asked on every return, and a file over the limit is left out", async ({ person, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann", { bridge: "ios" }), peer("bo")]);
  const { page, bridge } = ann;
  const roomId = await room([ann, bo], { name: "Harbour" });
  await page.context().route("**/media/config", (route) => route.fulfill({ json: { "m.upload.size": 20 } }));
  // With a limit of 20 bytes, 21 is one too many and 20 must still pass.
  await page.context().route("**/_capacitor_file_/**", (route) => {
    return route.fulfill({ body: "x".repeat(route.request().url().includes("big") ? 21 : 20) });
  });
  await expect.poll(() => bridge.calls("ShareReceiver.take")).toHaveLength(1);
  // The server's limit is asked for once, at the start.
  const toldLimit = page.waitForResponse("**/media/config");
  // The first load may have asked for the limit before the route above stood, so the page is
  // loaded again to learn the 20.
  await page.reload();
  await toldLimit;
  await expect.poll(() => bridge.calls("ShareReceiver.take")).toHaveLength(2);

  const files = ["big.txt", "small.txt"].map((name) => ({ path: `/cache/${name}`, name, type: "text/plain" }));
  bridge.answer("ShareReceiver.take", () => ({ files, text: "both" }));
  await bridge.emit("App.resume", undefined);
  await sendTo(page, roomId);
  await expect(page.getByRole("dialog", { name: "File too large" })).toBeVisible();
  await expect.poll(() => bo.texts(roomId)).toEqual(["small.txt", "both"]);

  await page.keyboard.press("Escape");
  bridge.answer("ShareReceiver.take", () => ({ files: files.slice(0, 1) }));
  await bridge.emit("App.resume", undefined);
  await sendTo(page, roomId);
  await page.getByRole("dialog", { name: "File too large" }).waitFor();
  // The only file was left out and there is no text, so nothing remains to be sent. The count is
  // read once, after the dialog is up.
  expect(await page.getByTestId("share-sent").count()).toBe(0);
});
