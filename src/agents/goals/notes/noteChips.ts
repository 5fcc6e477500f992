import { followMessage } from "../../../model/messages/followMessage.ts";
import { noteChipLabel } from "../messages/messageLabel.ts";
import { describeMessage, type ReferencedMessage } from "../messages/referencedMessage.ts";
import type { ChipLink } from "./notesText.ts";

/** Gives the chips that were just put into the box their links, in the order in which they stand there. */
export function fillNoteChips(box: Element, links: readonly ChipLink[]): void {
  const empty = [...box.querySelectorAll<HTMLElement>(".note-chip:not([data-link])")];
  for (const [index, { link, eventId }] of links.entries()) {
    const chip = empty[index];
    if (!chip) return;
    Object.assign(chip.dataset, { link, event: eventId, testid: "note-ref" });
    // WebKit drops it from what is inserted, and words typed into a chip would be lost.
    chip.contentEditable = "false";
    labelChip(chip);
  }
}

/** Lets the chips that are new to the box say what their messages say, until it closes. */
export function followNoteChips(box: Element, roomId: string, closing: AbortSignal): void {
  for (const chip of box.querySelectorAll<HTMLElement>(".note-chip[data-link]:not([data-followed])")) {
    chip.dataset.followed = "true";
    const show = (message: Parameters<typeof describeMessage>[0]) => labelChip(chip, describeMessage(message));
    closing.addEventListener("abort", followMessage(roomId, chip.dataset.event ?? "", show));
  }
}

function labelChip(chip: HTMLElement, message?: ReferencedMessage): void {
  const label = noteChipLabel(message);
  if (chip.textContent !== label) chip.textContent = label;
  chip.dataset.kind = message?.file ? "file" : "link";
}
