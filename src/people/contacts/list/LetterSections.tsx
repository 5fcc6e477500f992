/*
 * Groups the entries by letter and draws each group under a caption, with only the rows near the
 * visible part present. Positions are computed from fixed heights and not measured, and the same
 * sums serve both the drawing of rows and the jumps from the letter index, which phones get.
 */
import { useMemo, useRef } from "react";
import { useLocation } from "react-router";
import { contactPath } from "../../../app/links/contactPath.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { useIsMobileLayout } from "../../../app/ui/useIsMobileLayout.ts";
import { HEIGHTS, useSight } from "../../../app/ui/useSight.ts";
import type { ContactEntry } from "../../../model/people/contactEntry.ts";
import { groupContactsByLetter } from "../contactOrder.ts";
import { ContactRow } from "./ContactRow.tsx";
import { LetterIndex } from "./LetterIndex.tsx";
import { SelfContactRow } from "./SelfContactRow.tsx";
import { SomeRows } from "./SomeRows.tsx";

/** The scrolling part of the contacts' column. */
export function LetterSections({ entries }: { entries: readonly ContactEntry[] }) {
  const phone = useIsMobileLayout();
  const me = useSessionStore((state) => state.userId);
  const { pathname } = useLocation();
  const scroller = useRef<HTMLDivElement>(null);
  // One sight is shared by the sections; each compares it with its own offset to find its visible
  // rows.
  const sight = useSight(scroller, 0);
  const sections = useMemo(() => groupContactsByLetter(entries), [entries]);
  const letters = sections.map(({ letter }) => letter);

  // Adds up the captions and rows of the sections before this one: after an A with 2 entries, B
  // starts at one heading plus two row heights. The letter must have a section, and the drawn
  // heights must match these numbers, or rows go missing and jumps land beside their target.
  const topOf = (letter: string) =>
    sections
      .slice(0, letters.indexOf(letter))
      .reduce((top, section) => top + HEIGHTS.heading + section.entries.length * sight.rowHeight, 0);

  return (
    <div className="lettered">
      <div ref={scroller} className="rows" data-testid="contact-list">
        {sections.map(({ letter, entries }) => (
          <div key={letter}>
            <h3 className="caption">{letter}</h3>
            <SomeRows entries={entries} sight={sight} offset={topOf(letter) + HEIGHTS.heading}>
              {(entry) =>
                entry.userId === me ? (
                  <SelfContactRow />
                ) : (
                  <ContactRow entry={entry} active={pathname === contactPath(entry.userId)} />
                )
              }
            </SomeRows>
          </div>
        ))}
      </div>
      {phone && <LetterIndex letters={letters} onJump={(letter) => scroller.current?.scrollTo(0, topOf(letter))} />}
    </div>
  );
}
