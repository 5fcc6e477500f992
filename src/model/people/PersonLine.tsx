/*
 * Draws a person for a row: the picture, the name with the query's matches marked, a badge and,
 * unless the ID is a generated one, the shortened ID. The line builds on the face component, which
 * can also be used alone and translates a person into the props of the room avatar.
 */
import { HighlightMatches } from "../../app/ui/HighlightMatches.tsx";
import { IdentityBadge } from "../agents/IdentityBadge.tsx";
import { type PresenceTestId, RoomAvatar } from "../rooms/RoomAvatar.tsx";
import type { Person } from "./person.ts";
import { isGeneratedUserId, shortUserId } from "./shortUserId.ts";

interface PersonLineProps {
  person: Person;
  size?: number;
  presence?: boolean;
  /** Marked in the name. */
  query?: string;
}

/** Somebody's face, name and ID, for the inside of a row. */
export function PersonLine({ person, size, presence = false, query = "" }: PersonLineProps) {
  return (
    <>
      <PersonFace person={person} size={size} presence={presence} />
      <span className="lines">
        <span className="flex min-w-0 items-center gap-1.5">
          <b className="cut">
            <HighlightMatches text={person.name} query={query} />
          </b>
          <IdentityBadge userId={person.userId} displayName={person.name} />
        </span>
        {!isGeneratedUserId(person.userId) && <small className="cut">{shortUserId(person.userId)}</small>}
      </span>
    </>
  );
}

interface PersonFaceProps extends Omit<PersonLineProps, "query"> {
  presenceTestId?: PresenceTestId;
}

export function PersonFace({ person, presence, ...look }: PersonFaceProps) {
  const { userId, name, avatarUrl } = person;
  // Presence travels as `isDirect`, because RoomAvatar draws the dot only with that flag and an
  // `otherUserId`. Without a `colorSeed`, the same ID also seeds the colour.
  return <RoomAvatar {...look} src={avatarUrl} alt="" fallbackText={name} isDirect={presence} otherUserId={userId} />;
}
