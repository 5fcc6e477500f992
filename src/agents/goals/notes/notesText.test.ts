/*
 * Checks that a text put into a notes box reads back unchanged, and that links to messages of the
 * same room become chips while a link into another room stays text. The tests share `box`, a new
 * detached element for each test, which `show` fills much as `openNotesBox` does. Reading then
 * goes through `readNotesText` or `noteNodeToText`, and the last test also sets by hand the markup
 * that editing leaves behind.
 */
import { beforeEach, expect, test } from "vitest";
import { messagePermalink } from "../messages/messagePermalink.ts";
import { fillNoteChips } from "./noteChips.ts";
import { noteNodeToText, notesTextToHtml, readNotesText } from "./notesText.ts";

const ROOM = "!room:a.test";
const LINK = messagePermalink(ROOM, "$event");
const RAW = `https://matrix.to/#/${ROOM}/$event`;
const ELSEWHERE = messagePermalink("!other:a.test", "$event");

let box: HTMLElement;
beforeEach(() => {
  box = document.createElement("div");
});

function show(text: string): void {
  const { html, links } = notesTextToHtml(text, ROOM);
  // `readNotesText` drops one newline at the end, so a text that ends in one needs a spare break:
  // "three\n\n" is shown with three breaks and loses one when read.
  box.innerHTML = text.endsWith("\n") ? `${html}<br>` : html;
  fillNoteChips(box, links);
}
/**
 * The spans from `notesTextToHtml` have no test id yet, so a chip counts only once it is filled.
 */
const chips = () => [...box.querySelectorAll<HTMLElement>('[data-testid="note-ref"]')].map(({ dataset }) => dataset);

test.each([
  ["nothing", "", 0],
  ["lines", "\n\nOne\n  two  words\n\nthree\n\n", 0],
  ["markup", `<img src=x onerror="x()"> &amp; 'it'`, 0],
  ["a link alone", LINK, 1],
  ["a link as it is read, not encoded", `see ${RAW} there`, 1],
  ["a link with servers", `${LINK}?via=a.test&via=b.test\nnext`, 1],
  ["a link into another room", `see ${ELSEWHERE} there`, 0],
  ["links of Markdown and in brackets", `[the plan](${LINK}) (and ${LINK})`, 2],
  ["links at the end of a sentence", `Is it ${LINK}? Yes: "${LINK}", ${LINK}. And ${LINK}?via=a.test!`, 4],
  ["links in a sentence without blanks", `看${LINK}这里。再看${LINK}?via=a.test，然后`, 2],
  ["a link with a broken code", `https://matrix.to/#/${ROOM}/$%E0%A4%A`, 1],
  ["the beginning of a link", "https://matrix.to/#/", 0],
])("%s: the text comes back as it went in", (_, text, count) => {
  show(text);
  expect(readNotesText(box)).toBe(text);
  expect(chips()).toHaveLength(count);
});

test("whatever a link holds stays a value", () => {
  const link = `https://matrix.to/#/${ROOM}/$a"onfocus="window.broken=1"tabindex="0`;
  show(`${link} <b>bold</b>`);
  expect(chips()).toEqual([expect.objectContaining({ link, event: '$a"onfocus="window.broken=1"tabindex="0' })]);
  expect(box.querySelectorAll("[onfocus], [tabindex], b")).toHaveLength(0);
});

test("reads what browsers make of typing", () => {
  show(`${LINK} `);
  // The word now touches the chip. Reading drops the zero-width space and puts in a blank, or the
  // word would become part of the link.
  box.lastChild?.replaceWith("\u200Bword");
  expect(readNotesText(box)).toBe(`${LINK} word`);
  expect(chips()[0]?.event).toBe("$event");

  // WebKit drops the attribute from what is inserted.
  box.innerHTML = '<span class="note-chip"></span>';
  fillNoteChips(box, [{ link: LINK, eventId: "$event" }]);
  expect(box.querySelector("[contenteditable=false]")?.textContent).toBeTruthy();

  box.innerHTML = "one<div>two\u00A0</div><div><b>three</b></div>";
  expect(noteNodeToText(box)).toBe("one\ntwo \nthree");
});
