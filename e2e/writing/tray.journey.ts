import { expectAccessible } from "../harness/accessible.ts";
import { expect } from "../harness/journey.ts";
import { expectDrawn, makePicture } from "../media/madeFiles.ts";
import { attach, row, test, textFile, write } from "../sending/chatOfTwo.ts";

test("files that are picked, pasted and dropped wait with their chat, and go before the text", async ({ chat }) => {
  const { page, bo, roomId } = chat;
  const box = page.getByTestId("input-message");
  const waiting = page.getByTestId("waiting-attachment");
  const carrying = (name: string) =>
    page.evaluateHandle((name) => {
      const data = new DataTransfer();
      data.items.add(new File(["words"], name, { type: "text/plain" }));
      return data;
    }, name);

  await page.getByTestId("button-attach-file").click();
  const choosing = page.waitForEvent("filechooser");
  await page.getByRole("menuitem", { name: "File" }).click();
  await (await choosing).setFiles([await makePicture(page, "sea.jpg", 600, 400), textFile("wrong.txt")]);
  await box.evaluate(
    (element, clipboardData) => {
      element.dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true }));
    },
    await carrying("pasted.txt"),
  );
  const dataTransfer = await carrying("dropped.txt");
  await box.dispatchEvent("dragenter", { dataTransfer });
  await expect(page.getByTestId("file-drop-overlay")).toContainText("Harbour");
  await box.dispatchEvent("drop", { dataTransfer });
  await expect(page.getByTestId("file-drop-overlay")).toBeHidden();
  await page.getByRole("button", { name: "Remove wrong.txt" }).click();
  await expectAccessible(page);

  await page.getByTestId("button-open-attachment").first().click();
  await expectDrawn(page.getByTestId("viewer-image"), 600);
  await expect(page.getByTestId("button-download-viewer")).toBeHidden();
  await page.keyboard.press("Escape");

  await page.goBack();
  await expect(waiting).toHaveCount(0);
  await page.getByTestId(`room-${roomId}`).click();
  await expect(waiting).toHaveCount(3);
  await write(page, "All three");
  await expect(waiting).toHaveCount(0);
  await expect.poll(() => bo.texts(roomId)).toEqual(["Ahoy", "sea.jpg", "pasted.txt", "dropped.txt", "All three"]);
});

test("a file goes with the text that is sent right after it, however long the server takes to name its limit", async ({
  chat: { page, bo, roomId },
  fault,
}) => {
  const limit = Promise.withResolvers<object>();
  const asked: string[] = [];
  fault(async ({ path }) => {
    if (!path.includes("/media/config")) return undefined;
    asked.push(path);
    return { status: 200, body: await limit.promise };
  });
  await page.reload();
  await expect(row(page, "Ahoy")).toBeVisible();
  await page.locator("form.composer input[type=file]").setInputFiles([textFile("map.txt"), textFile("tides.txt")]);
  await write(page, "Both files");
  await expect.poll(() => bo.texts(roomId)).toEqual(["Ahoy", "map.txt", "tides.txt", "Both files"]);

  await attach(page, textFile("too large.txt"));
  limit.resolve({ "m.upload.size": 5 });
  await expect(page.getByTestId("dialog-file-too-large")).toBeVisible();
  await expect(page.getByTestId("waiting-attachment")).toHaveCount(0);
  expect(asked).toHaveLength(1);
});
