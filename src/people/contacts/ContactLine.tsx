/*
 * Draws a contact, either as a face alone or as a face with the name beside it and a smaller line
 * below. The row hands its look props to the face untouched, so size and presence work the same in
 * both. The agent's badge and the short ID are defaults that a caller can replace.
 */
import type { ReactNode } from "react";
import { IdentityBadge } from "../../model/agents/IdentityBadge.tsx";
import type { ContactEntry } from "../../model/people/contactEntry.ts";
import { PersonFace } from "../../model/people/PersonLine.tsx";
import type { PresenceTestId } from "../../model/rooms/RoomAvatar.tsx";
import { displayNameOrLocalpart, isGeneratedUserId, shortUserId } from "../../model/people/shortUserId.ts";

interface ContactFaceProps {
  entry: ContactEntry;
  size?: number;
  presence?: boolean;
  presenceTestId?: PresenceTestId;
}

/**
 * The name is settled before it reaches the face, so a contact without a display name still gets
 * one from the localpart.
 */
export function ContactFace({ entry: { userId, displayName, avatarUrl }, ...look }: ContactFaceProps) {
  return <PersonFace person={{ userId, avatarUrl, name: displayNameOrLocalpart(userId, displayName) }} {...look} />;
}

interface ContactLineProps extends ContactFaceProps {
  name?: string;
  /** Beside the name, in place of an agent's badge. */
  mark?: ReactNode;
  /** Under the name, in place of the ID. */
  note?: ReactNode;
}

/** The inside of a row of the contacts' column. */
export function ContactLine({ entry, name, mark, note, ...look }: ContactLineProps) {
  const { userId, displayName } = entry;
  // The `??` gives way only for null and undefined: a note of false or "" leaves the row without a
  // second line instead of bringing back the ID. A generated ID gives false here, which drops the
  // line as well.
  const second = note ?? (!isGeneratedUserId(userId) && <span className="cut">{shortUserId(userId)}</span>);
  return (
    <>
      <ContactFace entry={entry} {...look} />
      <span className="lines">
        <span className="first">
          <span className="name cut">{name ?? displayNameOrLocalpart(userId, displayName)}</span>
          {mark ?? <IdentityBadge compact userId={userId} displayName={displayName} />}
        </span>
        {second && <span className="second">{second}</span>}
      </span>
    </>
  );
}
