/*
 * Follows files from the moment they are chosen, pasted or dropped, through the tray where they
 * wait with their chat, to the messages that bo receives. The order in the room is the main check:
 * files first, in the order they were added, then the text that was sent with them. Several
 * journeys bend the browser or the server before a reload, with slow reading, a broken store or a
 * held-back answer, since the tray has to hold a text back until its files can go. The bends must
 * be in place before the page loads, or the app would start without them.
 */
import { writeFile } from "node:fs/promises";
import { expectAccessible } from "../harness/accessible.ts";
import { expect } from "../harness/journey.ts";
import { expectDrawn, makePicture } from "../media/madeFiles.ts";
import { attach, row, test, textFile, unsentCount, write } from "../sending/chatOfTwo.ts";

test("files that are picked, pasted and dropped wait with their chat, and go before the text", async ({ chat }) => {
  const { page, bo, roomId } = chat;
  const box = page.getByTestId("input-message");
  const waiting = page.getByTestId("waiting-attachment");
  // A DataTransfer can't be copied out of the page, so a handle to it is returned. The handle
  // becomes the real object again when it is passed into a later call.
  const carrying = (name: string) =>
    page.evaluateHandle((name) => {
      const data = new DataTransfer();
      data.items.add(new File(["words"], name, { type: "text/plain" }));
      return data;
    }, name);

  await page.getByTestId("button-attach-file").click();
  // The wait starts before the click, as the event could otherwise pass unheard.
  const choosing = page.waitForEvent("filechooser");
  await page.getByRole("menuitem", { name: "File" }).click();
  await (await choosing).setFiles([await makePicture(page, "sea.jpg", 600, 400), textFile("wrong.txt")]);
  await box.evaluate(
    (element, clipboardData) => {
      // An event made by hand doesn't bubble unless told to, and a listener above the box would
      // then miss it.
      element.dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true }));
    },
    await carrying("pasted.txt"),
  );
  const dataTransfer = await carrying("dropped.txt");
  await box.dispatchEvent("dragenter", { dataTransfer });
  await expect(page.getByTestId("file-drop-overlay")).toContainText("Harbour");
  // Uses the same data as the dragenter, as in one real drag.
  await box.dispatchEvent("drop", { dataTransfer });
  await expect(page.getByTestId("file-drop-overlay")).toBeHidden();
  await page.getByRole("button", { name: "Remove wrong.txt" }).click();
  await expectAccessible(page);

  await page.getByTestId("button-open-attachment").first().click();
  // The picture hasn't been sent yet, so the viewer draws it from the waiting file; 600 is the
  // width it was made with.
  await expectDrawn(page.getByTestId("viewer-image"), 600);
  await expect(page.getByTestId("button-download-viewer")).toBeHidden();
  await page.keyboard.press("Escape");

  await page.goBack();
  await expect(waiting).toHaveCount(0);
  await page.getByTestId(`room-${roomId}`).click();
  // Four files were added and wrong.txt was removed, which leaves three. They belong to the chat
  // and are back with it.
  await expect(waiting).toHaveCount(3);
  await write(page, "All three");
  await expect(waiting).toHaveCount(0);
  // Ahoy is already in the chat when the journey starts.
  await expect.poll(() => bo.texts(roomId)).toEqual(["Ahoy", "sea.jpg", "pasted.txt", "dropped.txt", "All three"]);
});

test("files that wait are there again when the page loads anew, and go out with their text, once", async ({
  chat: { page, bo, roomId },
}) => {
  const box = page.getByTestId("input-message");
  await attach(page, await makePicture(page, "sea.jpg", 600, 400), textFile("tides.txt"));
  await box.fill("Both files");
  // Waits until both files are stored on the device. A reload before that could lose them and fail
  // for the wrong reason.
  await expect.poll(() => unsentCount(page)).toBe(2);
  // Send is pressed before a slow phone has read them again.
  await page.addInitScript(() => {
    // Keeps the real method and calls it two seconds late on the same blob. The script runs in
    // documents that load after this point, so it takes effect with the reload.
    const { arrayBuffer } = Blob.prototype;
    Blob.prototype.arrayBuffer = async function () {
      await new Promise((resolve) => setTimeout(resolve, 2000));
      return await arrayBuffer.call(this);
    };
  });
  await page.reload();
  await expect(box).toHaveValue("Both files");
  // Pressed while the files are still being read, so the text has to wait for them and not
  // overtake them.
  await box.press("Enter");
  const sent = ["Ahoy", "sea.jpg", "tides.txt", "Both files"];
  await expect.poll(() => bo.texts(roomId)).toEqual(sent);
  // The store must be empty before the next reload, since whatever is left in it could be offered
  // or sent again.
  await expect.poll(() => unsentCount(page)).toBe(0);
  await page.reload();
  await expect(row(page, "Both files")).toBeVisible();
  await expect(page.getByTestId("waiting-attachment")).toHaveCount(0);
  // The same four entries as before the reload: nothing went out twice.
  expect(await bo.texts(roomId)).toEqual(sent);
});

test("cells of a spreadsheet are pasted as text, and a picture from a page as a picture", async ({
  chat: { page },
}) => {
  // Writing to the clipboard from a script needs the permission.
  await page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  // Puts text, HTML and a drawn picture on the clipboard in both cases, so the forms on offer
  // don't differ. What decides between text and picture is what the HTML and the text say.
  const paste = async (text: string, html: string) => {
    await page.evaluate(
      async ([text = "", html = ""]) => {
        const canvas = Object.assign(document.createElement("canvas"), { width: 20, height: 20 });
        canvas.getContext("2d")?.fillRect(0, 0, 20, 20);
        const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve));
        const item = new ClipboardItem({ "text/plain": text, "text/html": html, "image/png": picture ?? "" });
        await navigator.clipboard.write([item]);
      },
      [text, html],
    );
    // A real key press takes the content from the browser's clipboard, unlike an event built by
    // hand.
    await page.getByTestId("input-message").press("ControlOrMeta+v");
  };
  await paste("Hull\t7", "<table><tr><td>Hull</td><td>7</td></tr></table>");
  await expect(page.getByTestId("input-message")).toHaveValue("Hull\t7");
  await expect(page.getByTestId("waiting-attachment")).toHaveCount(0);
  await paste("https://localhost/sea.png", '<img src="https://localhost/sea.png">');
  await expect(page.getByTestId("waiting-attachment")).toHaveCount(1);
  // The address that came along as text must not be added to the box; only the picture joins the
  // tray.
  await expect(page.getByTestId("input-message")).toHaveValue("Hull\t7");
});

test("a file goes with the text that is sent right after it, however long the server takes to name its limit", async ({
  chat: { page, bo, roomId },
  fault,
}) => {
  // Holds back the server's answer about its size limit until the journey resolves it further
  // down.
  const limit = Promise.withResolvers<object>();
  const asked: string[] = [];
  fault(async ({ path }) => {
    // Requests for other paths get no made-up answer.
    if (!path.includes("/media/config")) return undefined;
    asked.push(path);
    return { status: 200, body: await limit.promise };
  });
  // Loads the app again with the handler in place, so that its question about the limit meets the
  // held-back answer.
  await page.reload();
  await expect(row(page, "Ahoy")).toBeVisible();
  await page.locator("form.composer input[type=file]").setInputFiles([textFile("map.txt"), textFile("tides.txt")]);
  await write(page, "Both files");
  // All of it arrives while the limit is still unknown, so a missing answer must not stop the
  // files.
  await expect.poll(() => bo.texts(roomId)).toEqual(["Ahoy", "map.txt", "tides.txt", "Both files"]);

  await attach(page, textFile("too large.txt"));
  // The file was taken into the tray before the limit came. Five bytes are too few for it, so the
  // late answer has to remove it again.
  limit.resolve({ "m.upload.size": 5 });
  await expect(page.getByTestId("dialog-file-too-large")).toBeVisible();
  await expect(page.getByTestId("waiting-attachment")).toHaveCount(0);
  // Both batches of files made do with one question to the server.
  expect(asked).toHaveLength(1);
});

test("a text doesn't go without the files that wait with it, also when the device fails to give them back", async ({
  chat: { page, bo, roomId },
}) => {
  const box = page.getByTestId("input-message");
  await attach(page, textFile("map.txt"), await makePicture(page, "sea.jpg", 600, 400));
  await box.fill("Both files");
  await expect.poll(() => unsentCount(page)).toBe(2);
  await page.addInitScript(() => {
    // Breaks reading from the one store that is named here and leaves the others working. The
    // switch lies in sessionStorage, which survives a reload and can be turned from the test
    // without one.
    const { getAll } = IDBObjectStore.prototype;
    IDBObjectStore.prototype.getAll = function (...query) {
      if (this.name === "attachments" && !sessionStorage.getItem("mended")) throw new Error("Broken");
      return getAll.apply(this, query);
    };
  });
  await page.reload();
  const failure = page.getByRole("alert").filter({ hasText: "Couldn’t load these files" });
  await expect(failure).toBeVisible();
  // Tries to send while the files can't be read. Neither the text nor the two files may leave, and
  // the message about the failure has to stay.
  await box.press("Enter");
  await expect(failure).toBeVisible();
  await expect(box).toHaveValue("Both files");
  await expect(page.getByTestId("waiting-attachment")).toHaveCount(2);
  await expectAccessible(page);

  await page.evaluate(() => sessionStorage.setItem("mended", "yes"));
  // The page isn't loaded again after the mending, so this Enter has to read the files once more
  // and then send them ahead of the text.
  await box.press("Enter");
  await expect.poll(() => bo.texts(roomId)).toEqual(["Ahoy", "map.txt", "sea.jpg", "Both files"]);
  await expect(failure).toBeHidden();
});

test("a file that is dropped while its chat still loads waits there, and none opens in place of the app", async ({
  chat: { page },
}, info) => {
  // The drag below is given a path, so the file has to exist on disk.
  const file = info.outputPath("map.txt");
  await writeFile(file, "Here be dragons");
  // Drags through the browser itself. If the page doesn't handle such a drop, the browser opens
  // the file, which an event made in the page could not bring about.
  const mouse = await page.context().newCDPSession(page);
  const drop = async () => {
    const data = { items: [], files: [file], dragOperationsMask: 1 };
    for (const type of ["dragEnter", "dragOver", "drop"] as const) {
      await mouse.send("Input.dispatchDragEvent", { type, x: 800, y: 400, data });
    }
  };
  // Returns as soon as the new document begins to arrive, so the file can be dropped once the form
  // is there but before the chat's messages are awaited.
  await page.reload({ waitUntil: "commit" });
  await page.locator("form.composer").waitFor();
  await drop();
  await expect(page.getByTestId("waiting-attachment")).toHaveAttribute("data-name", "map.txt");
  await expect(row(page, "Ahoy")).toBeVisible();
  // Looks again once the messages are shown: the loading has neither lost the file nor doubled it.
  await expect(page.getByTestId("waiting-attachment")).toHaveCount(1);

  await page.goto("/contacts");
  await page.getByTestId("icon-nav-settings").waitFor();
  await drop();
  // Nothing happens if all goes well, so there is no event to wait for and a fixed time has to do.
  await page.waitForTimeout(1000);
  expect(page.context().pages()).toEqual([page]);
});
