/*
 * Posts files whose names hide their real ending behind a hundred copies of one letter, space or
 * sign, and checks in the chat and then in the files tab that the ending is really painted. The
 * check asks the page which element lies at the middle of the last letters, so text that is
 * clipped or covered fails although it is in the DOM.
 */
import type { Locator } from "@playwright/test";
import { openFilesTab } from "../files/steps.ts";
import { expect } from "../harness/journey.ts";
import { test } from "../sending/chatOfTwo.ts";
import { post } from "./madeFiles.ts";

/** Whether the last letters of a name are what is seen at their place. */
const showsItsEnd = (name: Locator) =>
  name.evaluate((element) => {
    const letters = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
    while (letters.nextNode());
    const end = document.createRange();
    // The walker stays on the last text node once nothing follows, so a name split over several
    // nodes is measured by its tail. Four units back is exactly ".exe"; a last node shorter than
    // four would throw.
    end.setStart(letters.currentNode, letters.currentNode.textContent!.length - 4);
    end.setEndAfter(letters.currentNode);
    const { x, y, width, height } = end.getBoundingClientRect();
    return element.contains(document.elementFromPoint(x + width / 2, y + height / 2));
  });

test("what a file is can be read at the end of its name, whatever stands before it", async ({ chat }) => {
  const { page, bo, roomId } = chat;
  const units = ["n", "m", "W ", "港", "\uFDFD", "\u200B", " ", "👍"];
  const names = units.map((unit) => `holiday.jpg${unit.repeat(100)}.exe`);
  // The name of a single space is the blank case, expected to read "Untitled".
  for (const name of [...names, " "]) {
    await post(bo, roomId, "m.file", { name, mimeType: "text/plain", buffer: Buffer.from("Text") });
  }
  const shown = page.locator(".file .words > :first-child");
  await expect(shown).toHaveText([...names.map(() => /\.exe$/), "Untitled"]);
  for (const name of await shown.all()) {
    // A row that has just come in takes the list back to its end.
    const scrollThere = () => name.scrollIntoViewIfNeeded();
    await expect.poll(() => scrollThere().then(() => showsItsEnd(name)), await name.innerText()).toBe(true);
  }
  await openFilesTab(page);
  const listed = page.getByTestId("media-gallery-grid").locator(".words > :first-child");
  // The locator's all() does not wait, so the full count has to be there first.
  await expect(listed).toHaveCount(names.length + 1);
  for (const name of await listed.all()) {
    await expect.poll(() => showsItsEnd(name), await name.innerText()).toBe(true);
  }
});
