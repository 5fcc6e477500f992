/*
 * Renders the sections as plain buttons that carry their emoji in data-emoji, by which the
 * picker's shared handlers find them. The memo spares them a new render as long as the picker
 * passes the same sections array.
 */
import { type CSSProperties, memo } from "react";
import { translate } from "../../text/translate.ts";
import type { EmojiSection } from "./emojiSections.ts";

interface EmojiCellsProps {
  sections: EmojiSection[];
  columns: number;
}

/** Some two thousand buttons: they have no handlers of their own, and the browser lays out only those in sight. */
export const EmojiCells = memo(function EmojiCells({ sections, columns }: EmojiCellsProps) {
  return sections.map(({ id, cells }) => {
    if (cells.length === 0) return null;
    // The stylesheet gets the size of the grid as numbers: 20 cells in 9 columns make 3 rows.
    const size: CSSProperties & Record<"--rows" | "--columns", number> = {
      "--rows": Math.ceil(cells.length / columns),
      "--columns": columns,
    };
    return (
      <section key={id} data-category={id}>
        <h3>{translate(`widgets.emoji.${id}`)}</h3>
        <div className="cells" style={size}>
          {cells.map(({ emoji, label }, index) => (
            <button key={emoji} type="button" tabIndex={index === 0 ? 0 : -1} aria-label={label} data-emoji={emoji}>
              {emoji}
            </button>
          ))}
        </div>
      </section>
    );
  });
});
