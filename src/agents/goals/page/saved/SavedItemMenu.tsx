/*
 * Shows an ellipsis button that opens a context menu of the entries it is given. Choosing one
 * closes the menu and then runs the entry, and whether focus goes back to the button depends on
 * how the menu was closed.
 */
import { Ellipsis, type LucideIcon } from "lucide-react";
import { useRef, useState } from "react";
import { classNames } from "../../../../app/ui/classNames.ts";
import { IconButton } from "../../../../app/ui/IconButton.tsx";
import { Overlay } from "../../../../app/ui/Overlay.tsx";
import { translate } from "../../../../text/translate.ts";

export interface SavedItemEntry {
  icon: LucideIcon;
  label: string;
  testId: string;
  danger?: boolean;
  run: () => void;
}

export function SavedItemMenu({ items }: { items: readonly SavedItemEntry[] }) {
  // The anchor is also the open state: null means closed.
  const [anchor, setAnchor] = useState<Element | null>(null);
  const chosen = useRef(false);
  const title = translate("goals.saved.more");

  function choose({ run }: Pick<SavedItemEntry, "run">): void {
    // Set before the menu closes, so that shouldReturnFocus already sees it. As a ref it changes
    // at once, without waiting for a render.
    chosen.current = true;
    setAnchor(null);
    run();
  }

  return (
    <>
      <IconButton
        icon={Ellipsis}
        label={title}
        aria-expanded={Boolean(anchor)}
        onClick={(event) => {
          // Reset at each opening; otherwise one choice would keep focus from returning after
          // later dismissals.
          chosen.current = false;
          setAnchor(event.currentTarget);
        }}
        data-testid="button-saved-menu"
      />
      <Overlay
        open={Boolean(anchor)}
        onClose={() => setAnchor(null)}
        title={title}
        variant="context"
        anchor={anchor}
        // An entry may take it elsewhere.
        shouldReturnFocus={() => !chosen.current}
      >
        {items.map(({ icon: Icon, ...item }) => (
          <button
            key={item.testId}
            type="button"
            className={classNames("menu-entry", item.danger && "danger")}
            onClick={() => choose(item)}
            data-testid={item.testId}
          >
            <Icon className="icon" aria-hidden />
            {item.label}
          </button>
        ))}
      </Overlay>
    </>
  );
}
