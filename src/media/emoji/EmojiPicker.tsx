/*
 * Joins the search field, the tabs, the grid and the tooltip into one picker. The query, the tone
 * and the recents decide the sections, which are rebuilt only when one of these or the data
 * changes. Clicks, keys, hovering and focus in the grid are handled once on its container, which
 * finds the cell through cellOf. Scrolling sets the active tab and a tab scrolls the grid, so a
 * flag keeps the two from undoing each other.
 */
import { type KeyboardEvent, type SyntheticEvent, useEffect, useMemo, useRef, useState } from "react";
import { classNames } from "../../app/ui/classNames.ts";
import { translate } from "../../text/translate.ts";
import { EmojiCells } from "./EmojiCells.tsx";
import { readRecentEmojis, readSkinTone, recordRecentEmoji, saveSkinTone } from "./emojiChoices.ts";
import { categoryAtTop, cellAfterKey, cellOf, cellsOf, isScrolledToEnd, sectionTop } from "./emojiGrid.ts";
import { EmojiSearchField } from "./EmojiSearchField.tsx";
import { categorySections, type EmojiCategory, resultSection } from "./emojiSections.ts";
import { EmojiTabs } from "./EmojiTabs.tsx";
import { EmojiTooltip } from "./EmojiTooltip.tsx";
import { SkinToneChoice } from "./SkinToneChoice.tsx";
import { useEmojiData } from "./useEmojiData.ts";

interface EmojiPickerProps {
  onPick(emoji: string): void;
  /** A panel with a frame of its own, or one that fills the place of a phone's keyboard. */
  variant?: "popover" | "keyboard";
  autoFocusSearch?: boolean;
  className?: string;
}

export function EmojiPicker({ onPick, variant = "popover", autoFocusSearch = false, className }: EmojiPickerProps) {
  const entries = useEmojiData();
  // Read once, when the picker mounts. A pick is stored at once but doesn't move the cells under
  // the pointer; it shows among the recents the next time.
  const [recents] = useState(readRecentEmojis);
  const [tone, setTone] = useState(readSkinTone);
  const [query, setQuery] = useState("");
  const [active, setActive] = useState<EmojiCategory>("recent");
  const [named, setNamed] = useState<HTMLElement | null>(null);
  const field = useRef<HTMLInputElement>(null);
  const grid = useRef<HTMLDivElement>(null);
  // True from a jump by a tab until a scroll takes the grid away from its end. A ref will do, as
  // nothing drawn depends on it.
  const jumped = useRef(false);

  // Used both for the layout and for the steps of the up and down arrows, which must agree.
  const columns = variant === "popover" ? 9 : 8;
  const searching = query.trim() !== "";
  const sections = useMemo(() => {
    if (!entries) return [];
    return searching ? [resultSection(entries, query, tone)] : categorySections(entries, recents, tone);
  }, [entries, searching, query, recents, tone]);
  // What Enter in the search field picks. Undefined without a search or a match, and pick ignores
  // that.
  const firstResult = searching ? sections[0]?.cells[0]?.emoji : undefined;

  useEffect(() => {
    if (autoFocusSearch) field.current?.focus({ preventScroll: true });
  }, [autoFocusSearch]);

  function pick(emoji: string | undefined): void {
    if (!emoji) return;
    recordRecentEmoji(emoji);
    onPick(emoji);
  }

  // Returns the grid to its top and the tab to the first category, so that the two agree once the
  // search is cleared and the tabs are back.
  function search(text: string): void {
    setQuery(text);
    setNamed(null);
    setActive("recent");
    grid.current?.scrollTo({ top: 0 });
  }

  function chooseTone(chosen: number): void {
    setTone(chosen);
    saveSkinTone(chosen);
  }

  // Marks the chosen tab at once. If Flags can't reach the top because the grid ends first,
  // followScroll leaves it marked instead of going back to the section above.
  function jumpTo(category: EmojiCategory): void {
    grid.current?.scrollTo({ top: sectionTop(grid.current, category) });
    jumped.current = true;
    setActive(category);
  }

  function followScroll({ currentTarget }: SyntheticEvent<HTMLElement>): void {
    // The tooltip is placed when it renders and would not move along with its cell.
    setNamed(null);
    // The last sections may be too short to reach the top.
    if (searching || (jumped.current && isScrolledToEnd(currentTarget))) return;
    jumped.current = false;
    setActive(categoryAtTop(currentTarget));
  }

  function moveEmojiFocus(event: KeyboardEvent): void {
    const cell = cellOf(event.target);
    // The cells of all sections in one list, so the arrows cross from one section into the next.
    const cells = cellsOf(grid.current);
    // With 9 columns, the down arrow leads from cell 4 to cell 13, and the up arrow from cell 4 to
    // the search field.
    const next = cell ? cellAfterKey(event.key, cells.indexOf(cell), cells.length, columns) : undefined;
    if (next === undefined) return;
    // Only for keys that move the focus; otherwise the arrow would scroll the grid as well.
    event.preventDefault();
    event.stopPropagation();
    const target = next === "search" ? field.current : cells[next];
    // Focus by itself could scroll further than needed, so that is switched off and the next line
    // scrolls just enough to show the target.
    target?.focus({ preventScroll: true });
    target?.scrollIntoView({ block: "nearest" });
  }

  // Between two cells cellOf finds nothing, which takes the tooltip away. The keyboard variant has
  // none.
  const nameCell = (event: SyntheticEvent) => variant === "popover" && setNamed(cellOf(event.target));

  return (
    <div className={classNames("emoji-picker", className)} data-variant={variant} data-testid="emoji-picker-panel">
      <div className="emoji-head">
        <EmojiSearchField
          ref={field}
          query={query}
          onChange={search}
          onEnter={() => pick(firstResult)}
          onArrowDown={() => cellsOf(grid.current)[0]?.focus()}
        />
        <SkinToneChoice tone={tone} onChoose={chooseTone} />
      </div>
      {!searching && <EmojiTabs active={active} onJump={jumpTo} />}
      <div
        ref={grid}
        className="emoji-grid"
        onClick={(event) => pick(cellOf(event.target)?.dataset.emoji)}
        onKeyDown={moveEmojiFocus}
        onScroll={followScroll}
        onPointerOver={nameCell}
        onFocus={nameCell}
        onPointerLeave={() => setNamed(null)}
        onBlur={() => setNamed(null)}
        data-testid="emoji-grid"
      >
        <EmojiCells sections={sections} columns={columns} />
        {!entries?.length && <p role="status">{translate("widgets.emoji.loading")}</p>}
        {searching && !firstResult && Boolean(entries?.length) && (
          <p role="status">{translate("widgets.emoji.noResults")}</p>
        )}
      </div>
      {named && <EmojiTooltip cell={named} />}
    </div>
  );
}
