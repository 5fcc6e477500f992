import { noteChipLabel } from "../messages/messageLabel.ts";
import { loadReferencedMessage, peekReferencedMessage, type ReferencedMessage } from "../messages/referencedMessage.ts";
import type { ChipLink } from "./notesText.ts";

const chipsIn = (box: Element) => box.querySelectorAll<HTMLElement>(".note-chip");

/** Gives the chips that were just put into the box their links, in the order in which they stand there. */
export function fillNoteChips(box: Element, links: readonly ChipLink[], roomId: string): void {
  const empty = [...chipsIn(box)].filter((chip) => !chip.dataset.link);
  for (const [index, { link, eventId }] of links.entries()) {
    const chip = empty[index];
    if (!chip) return;
    Object.assign(chip.dataset, { link, event: eventId, testid: "note-ref" });
    refreshNoteChip(chip, peekReferencedMessage(roomId, eventId));
  }
}

/** Asks for the messages of the chips that have not been asked for. */
export function labelNoteChips(box: Element, roomId: string): void {
  for (const chip of chipsIn(box)) {
    if (!chip.dataset.link || chip.dataset.labelled) continue;
    chip.dataset.labelled = "true";
    void labelChip(chip, roomId, false);
  }
}

/** A message has changed: its chips follow. */
export function relabelNoteChips(box: Element, roomId: string, eventId: string): void {
  for (const chip of chipsIn(box)) if (chip.dataset.event === eventId) void labelChip(chip, roomId, true);
}

async function labelChip(chip: HTMLElement, roomId: string, fresh: boolean): Promise<void> {
  refreshNoteChip(chip, await loadReferencedMessage(roomId, chip.dataset.event ?? "", fresh));
}

function refreshNoteChip(chip: HTMLElement, message: ReferencedMessage | undefined): void {
  const label = noteChipLabel(message);
  if (chip.textContent !== label) chip.textContent = label;
  chip.dataset.kind = message?.file ? "file" : "link";
}
