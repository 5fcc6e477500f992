/*
 * Draws one candidate as a checkbox row: sender, time and reason on top, and below them either the
 * file with its kind and size or up to three lines of text. It keeps no state of its own; a tick
 * is passed to the parent, which hands the new picked value back.
 */
import { FileName } from "../../../model/files/FileName.tsx";
import { FileTypeBadge } from "../../../model/files/FileTypeBadge.tsx";
import { useMember } from "../../../model/people/roomMembers.ts";
import { translate } from "../../../text/translate.ts";
import { formatDayAndTime } from "../goalTimes.ts";
import { formatKilobytes } from "../messages/formatKilobytes.ts";
import type { GoalCandidate } from "./goalCandidate.ts";

/**
 * Looked up by the file's kind without a fallback, so each media kind needs an entry here.
 */
const KIND_TEXTS = {
  "m.file": "goals.add.file",
  "m.image": "goals.add.image",
  "m.video": "goals.add.video",
  "m.audio": "goals.add.audio",
} as const;

interface GoalCandidateRowProps {
  roomId: string;
  candidate: GoalCandidate;
  picked: boolean;
  disabled: boolean;
  onToggle: (candidate: GoalCandidate) => void;
}

export function GoalCandidateRow({ roomId, candidate, picked, disabled, onToggle }: GoalCandidateRowProps) {
  // Empty parts are filtered out before joining, so no stray dot is left: a time that can't be
  // formatted comes as an empty string, and a size that is 0 or missing leaves the kind alone.
  const { sender, ts, text, file, why } = candidate;
  const { name } = useMember(roomId, sender);
  return (
    <label className="goal-choice" data-testid="add-candidate">
      <input
        type="checkbox"
        className="tick"
        checked={picked}
        disabled={disabled}
        onChange={() => onToggle(candidate)}
      />
      <span className="words">
        <small className="cut">{[name, formatDayAndTime(ts), why].filter(Boolean).join(" · ")}</small>
        {file ? (
          <span className="file">
            <FileTypeBadge name={file.name} />
            <span className="words">
              <FileName name={file.name} />
              <small>
                {[translate(KIND_TEXTS[file.kind]), file.size && formatKilobytes(file.size)]
                  .filter(Boolean)
                  .join(" · ")}
              </small>
            </span>
          </span>
        ) : (
          <span className="line-clamp-3">{text}</span>
        )}
      </span>
    </label>
  );
}
