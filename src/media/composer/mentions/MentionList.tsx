import { AtSign } from "lucide-react";
import { memo } from "react";
import { isGeneratedUserId, shortUserId } from "../../../agents/identity/shortUserId.ts";
import { Avatar } from "../../../app/ui/Avatar.tsx";
import { translate } from "../../../text/translate.ts";
import { ALL_MENTION, type MentionCandidate } from "./mentionCandidates.ts";

interface MentionListProps {
  /** An entry's own ID is this and its place. */
  id: string;
  entries: MentionCandidate[];
  highlighted: number;
  onPick(entry: MentionCandidate): void;
}

export function MentionList({ id, entries, highlighted, onPick }: MentionListProps) {
  return (
    <div
      id={id}
      className="menu mention-list"
      role="listbox"
      aria-label={translate("widgets.composer.mentions")}
      // The text area keeps the focus, and a phone its keyboard.
      onMouseDown={(event) => event.preventDefault()}
      data-testid="mention-autocomplete"
    >
      {entries.map((entry, index) => (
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
