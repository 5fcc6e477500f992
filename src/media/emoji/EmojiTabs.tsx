/*
 * Draws a tab for each category in the order of EMOJI_CATEGORIES. It holds no state: the parent
 * says which tab is active and acts on a click.
 */
import { translate } from "../../text/translate.ts";
import { EMOJI_CATEGORIES, type EmojiCategory } from "./emojiSections.ts";

export function EmojiTabs({ active, onJump }: { active: EmojiCategory; onJump(category: EmojiCategory): void }) {
  return (
    <div className="emoji-tabs" role="tablist" aria-label={translate("widgets.emoji.categories")}>
      {EMOJI_CATEGORIES.map(({ id, icon }) => (
        <button
          key={id}
          type="button"
          role="tab"
          aria-selected={id === active}
          aria-label={translate(`widgets.emoji.${id}`)}
          title={translate(`widgets.emoji.${id}`)}
          onClick={() => onJump(id)}
        >
          {icon}
        </button>
      ))}
    </div>
  );
}
