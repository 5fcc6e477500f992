/*
 * Draws what a message's menu holds: quick reactions, the emoji picker, an error and the list of
 * entries. It keeps no state, so the caller decides whether the picker is open and what each
 * choice does. An open picker takes the place of the entries.
 */
import { Plus } from "lucide-react";
import { classNames } from "../../app/ui/classNames.ts";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { EmojiPicker } from "../../media/emoji/EmojiPicker.tsx";
import { translate } from "../../text/translate.ts";
import type { MenuEntry } from "./menuEntries.ts";

const QUICK_REACTIONS = ["👍", "❤️", "😂", "😮", "😢", "🙏"];

interface MessageMenuProps {
  /**
   * Labels serve as React keys, so no two entries of a list may share one.
   */
  entries: readonly MenuEntry[];
  error: string;
  phone: boolean;
  /**
   * Set it only along with `onReact`: it hides the entries by itself, but the picker needs the
   * handler as well.
   */
  pickerOpen: boolean;
  onTogglePicker: () => void;
  /**
   * Serves the quick buttons and the picker alike; leaving it out removes both.
   */
  onReact?: (emoji: string) => void;
  /**
   * Gets the whole entry rather than just its `run`, because the caller reads `closesItself` to
   * decide whether the menu closes before the action runs.
   */
  onChoose: (entry: MenuEntry) => void;
}

export function MessageMenu({
  entries,
  error,
  phone,
  pickerOpen,
  onTogglePicker,
  onReact,
  onChoose,
}: MessageMenuProps) {
  return (
    <div className={classNames("message-menu", pickerOpen && "with-picker")}>
      {onReact && (
        <div className="menu quick">
          {QUICK_REACTIONS.map((emoji) => (
            <button key={emoji} type="button" aria-label={`React ${emoji}`} onClick={() => onReact(emoji)}>
              {emoji}
            </button>
          ))}
          <IconButton
            icon={Plus}
            label={translate("widgets.message.moreReactions")}
            aria-expanded={pickerOpen}
            onClick={onTogglePicker}
          />
        </div>
      )}
      {onReact && pickerOpen && (
        <div className="picker">
          <EmojiPicker variant={phone ? "keyboard" : "popover"} autoFocusSearch={!phone} onPick={onReact} />
        </div>
      )}
      {error && (
        <p className="menu error" role="alert">
          {error}
        </p>
      )}
      {!pickerOpen && (
        <div className="menu entries">
          {entries.map((entry) => (
            <button
              key={entry.label}
              type="button"
              className={classNames("menu-entry", entry.danger && "danger")}
              onClick={() => onChoose(entry)}
            >
              <entry.icon className="icon" aria-hidden />
              {translate(entry.label)}
            </button>
          ))}
        </div>
      )}
    </div>
  );
}
