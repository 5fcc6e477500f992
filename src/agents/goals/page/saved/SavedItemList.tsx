/*
 * Lists a goal's saved items, cut to a preview until the user asks for all of them. The list takes
 * just `saved` for itself and passes the room, the root and the actions on to each SavedItem
 * untouched.
 */
import { useState } from "react";
import type { SavedGoalItem } from "../../../../model/goals/goalRecord.ts";
import { translate } from "../../../../text/translate.ts";
import { SavedItem } from "./SavedItem.tsx";

const GOAL_SAVED_PREVIEW_COUNT = 5;

export interface SavedItemActions {
  /** Shows the message in the chat. */
  onJump: (eventId: string) => void;
  /** Puts it into the user's notes. */
  onCite: (eventId: string) => void;
}

interface SavedItemListProps extends SavedItemActions {
  roomId: string;
  rootId: string;
  saved: readonly SavedGoalItem[];
}

export function SavedItemList({ saved, ...rest }: SavedItemListProps) {
  // Slicing to `undefined` takes the whole array. With 7 items, 5 are shown and the button offers
  // all 7; with 5 or fewer there is no button.
  const [all, setAll] = useState(false);
  return (
    <>
      <ul className="saved-items">
        {saved.slice(0, all ? undefined : GOAL_SAVED_PREVIEW_COUNT).map((item) => (
          <SavedItem key={item.eventId} item={item} {...rest} />
        ))}
      </ul>
      {saved.length > GOAL_SAVED_PREVIEW_COUNT && (
        <button
          type="button"
          className="text-button"
          aria-expanded={all}
          onClick={() => setAll(!all)}
          data-testid="button-show-all-saved"
        >
          {all ? translate("goals.saved.showFewer") : translate("goals.saved.showAll", { count: saved.length })}
        </button>
      )}
    </>
  );
}
