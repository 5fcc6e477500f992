/*
 * Draws one contact as a link to their page, marked as current while that page is open.
 */
import { memo } from "react";
import { Link } from "react-router";
import { contactPath } from "../../../app/links/contactPath.ts";
import type { ContactEntry } from "../../../model/people/contactEntry.ts";
import { ContactLine } from "../ContactLine.tsx";

/**
 * The memo skips a render only if `entry` is the same object as before, so callers should pass
 * entries on rather than rebuild them.
 */
export const ContactRow = memo(function ContactRow({ entry, active }: { entry: ContactEntry; active: boolean }) {
  return (
    <Link
      to={contactPath(entry.userId)}
      className="chat-row"
      aria-current={active ? "page" : undefined}
      data-testid={`contact-${entry.userId}`}
    >
      <ContactLine entry={entry} presence presenceTestId={(state) => `contact-${state}-${entry.userId}`} />
    </Link>
  );
});
