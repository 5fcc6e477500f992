import { AtSign } from "lucide-react";
import { memo, type UIEvent, useLayoutEffect, useRef, useState } from "react";
import { Avatar } from "../../../app/ui/Avatar.tsx";
import { IdentityBadge } from "../../../model/agents/IdentityBadge.tsx";
import { isGeneratedUserId, shortUserId } from "../../../model/people/shortUserId.ts";
import { translate } from "../../../text/translate.ts";
import { ALL_MENTION, type MentionCandidate } from "./mentionCandidates.ts";

/** A little more than the list shows. All of a large room at every key press would take several frames. */
const DRAWN_AT_ONCE = 6;

interface MentionListProps {
  /** An entry's own ID is this and its place. */
  id: string;
  entries: MentionCandidate[];
  highlighted: number;
  onPick(entry: MentionCandidate): void;
}

export function MentionList({ id, entries, highlighted, onPick }: MentionListProps) {
  const [drawsAll, setDrawsAll] = useState(false);
  const drawn = drawsAll || highlighted >= DRAWN_AT_ONCE ? entries : entries.slice(0, DRAWN_AT_ONCE);
  const list = useRef<HTMLDivElement>(null);
  const scrolled = useRef(false);
  const chosenId = entries[highlighted]?.userId;

  useLayoutEffect(() => {
    // Asking lays the page out, and the first entry of a list that stands at its top is in sight anyway.
    if (!chosenId || (highlighted === 0 && !scrolled.current)) return;
    list.current?.children[highlighted]?.scrollIntoView({ block: "nearest" });
  }, [highlighted, chosenId]);

  function noteScroll({ currentTarget }: UIEvent): void {
    scrolled.current = currentTarget.scrollTop > 0;
    setDrawsAll(scrolled.current);
  }

  return (
    <div
      ref={list}
      id={id}
      className="menu mention-list"
      role="listbox"
      aria-label={translate("widgets.composer.mentions")}
      // The text area keeps the focus, and a phone its keyboard.
      onMouseDown={(event) => event.preventDefault()}
      onScroll={noteScroll}
      data-testid="mention-autocomplete"
    >
      {drawn.map((entry, index) => (
        <MentionOption
          // By place: other names in the same rows cost a key press less than new rows.
          key={index}
          id={`${id}-${index}`}
          entry={entry}
          highlighted={index === highlighted}
          onPick={onPick}
        />
      ))}
    </div>
  );
}

interface MentionOptionProps extends Pick<MentionListProps, "id" | "onPick"> {
  entry: MentionCandidate;
  highlighted: boolean;
}

const MentionOption = memo(function MentionOption({ id, entry, highlighted, onPick }: MentionOptionProps) {
  const { userId, displayName, avatarUrl } = entry;
  const everyone = entry === ALL_MENTION;
  return (
    <button
      id={id}
      type="button"
      className="menu-entry tall"
      role="option"
      tabIndex={highlighted ? 0 : -1}
      aria-selected={highlighted}
      onClick={() => onPick(entry)}
      data-testid={`mention-option-${userId}`}
    >
      {everyone ? (
        <span className="everyone">
          <AtSign className="icon s16" aria-hidden />
        </span>
      ) : (
        <Avatar key={avatarUrl} src={avatarUrl} alt="" size={32} fallbackText={displayName} colorSeed={userId} />
      )}
      <span className="cut">
        <span className="first">
          <span className="cut">{displayName}</span>
          {!everyone && <IdentityBadge compact userId={userId} displayName={displayName} />}
        </span>
        {everyone && <small>{translate("widgets.composer.everyone")}</small>}
        {!everyone && !isGeneratedUserId(userId) && <small className="cut">{shortUserId(userId)}</small>}
      </span>
    </button>
  );
});
