import { AtSign } from "lucide-react";
import { memo, useState } from "react";
import { isGeneratedUserId, shortUserId } from "../../../agents/identity/shortUserId.ts";
import { Avatar } from "../../../app/ui/Avatar.tsx";
import { translate } from "../../../text/translate.ts";
import { ALL_MENTION, type MentionCandidate } from "./mentionCandidates.ts";

/** A little more than the list shows. All of a large room at every key press would take several frames. */
const DRAWN_AT_ONCE = 8;

interface MentionListProps {
  /** An entry's own ID is this and its place. */
  id: string;
  entries: MentionCandidate[];
  highlighted: number;
  onPick(entry: MentionCandidate): void;
}

export function MentionList({ id, entries, highlighted, onPick }: MentionListProps) {
  const [scrolledIn, setScrolledIn] = useState<MentionCandidate[]>();
  const drawn = scrolledIn === entries || highlighted >= DRAWN_AT_ONCE ? entries : entries.slice(0, DRAWN_AT_ONCE);
  return (
    <div
      id={id}
      className="menu mention-list"
      role="listbox"
      aria-label={translate("widgets.composer.mentions")}
      // The text area keeps the focus, and a phone its keyboard.
      onMouseDown={(event) => event.preventDefault()}
      onScroll={({ currentTarget }) => currentTarget.scrollTop > 0 && setScrolledIn(entries)}
      data-testid="mention-autocomplete"
    >
      {drawn.map((entry, index) => (
        <MentionOption
          key={entry.userId}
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

function keepInSight(option: HTMLElement | null): void {
  option?.scrollIntoView({ block: "nearest" });
}

const MentionOption = memo(function MentionOption({ id, entry, highlighted, onPick }: MentionOptionProps) {
  const { userId, displayName, avatarUrl } = entry;
  const everyone = entry === ALL_MENTION;
  return (
    <button
      ref={highlighted ? keepInSight : undefined}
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
        <Avatar src={avatarUrl} alt="" size={32} fallbackText={displayName} colorSeed={userId} />
      )}
      <span className="cut">
        {displayName}
        {everyone && <small>{translate("widgets.composer.everyone")}</small>}
        {!everyone && !isGeneratedUserId(userId) && <small className="cut">{shortUserId(userId)}</small>}
      </span>
    </button>
  );
});
