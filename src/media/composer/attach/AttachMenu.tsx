/*
 * Shows the menu of things to attach, as a grid on mobile and as a list with hints elsewhere. A
 * click hands the choice to `onChoose`, and the caller has to close the menu itself. Arrow keys
 * move the focus around in a circle.
 */
import { Camera, FileText, Image, Type } from "lucide-react";
import { type KeyboardEvent, useId } from "react";
import { translate } from "../../../text/translate.ts";
import { useDismiss } from "../useDismiss.ts";

const ATTACH_CHOICES = [
  { choice: "photos", icon: Image },
  { choice: "camera", icon: Camera },
  { choice: "file", icon: FileText },
  { choice: "format", icon: Type },
] as const;

/**
 * Taken from the list, so a new entry widens the type. It also needs its text under
 * `widgets.attach`, and a hint for the desktop.
 */
export type AttachChoice = (typeof ATTACH_CHOICES)[number]["choice"];

const FOCUS_STEPS: Readonly<Record<string, number>> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 };

interface AttachMenuProps {
  mobile: boolean;
  onChoose(choice: AttachChoice): void;
  onClose(byEscape: boolean): void;
}

/**
 * With four entries, down from the last gives 4 % 4 = 0, the first. Up from the first gives -1 % 4
 * = -1, which `at` reads as the last. Other keys return before preventDefault and keep their usual
 * effect.
 */
function moveFocus(event: KeyboardEvent): void {
  const step = FOCUS_STEPS[event.key];
  if (!step) return;
  event.preventDefault();
  const entries = [...event.currentTarget.querySelectorAll("button")];
  entries.at((entries.findIndex((entry) => entry === event.target) + step) % entries.length)?.focus();
}

export function AttachMenu({ mobile, onChoose, onClose }: AttachMenuProps) {
  const id = useId();
  // The selector names the attach button of the input row by its test ID, so both have to change
  // together.
  const panel = useDismiss('[data-testid="attachment-menu"], [data-testid="button-attach-file"]', onClose);

  return (
    <div
      ref={panel}
      className={mobile ? "attach-grid" : "menu attach-menu"}
      role="menu"
      aria-label={translate("widgets.attach.menu")}
      onKeyDown={moveFocus}
      data-testid="attachment-menu"
    >
      {ATTACH_CHOICES.filter(({ choice }) => mobile || choice !== "camera").map(({ choice, icon: Icon }, index) => (
        <button
          key={choice}
          type="button"
          className={mobile ? undefined : "menu-entry tall"}
          role="menuitem"
          aria-label={translate(`widgets.attach.${choice}`)}
          aria-describedby={mobile ? undefined : id + choice}
          autoFocus={!mobile && index === 0}
          onClick={() => onChoose(choice)}
        >
          <Icon className="icon" aria-hidden />
          <span>
            {translate(`widgets.attach.${choice}`)}
            {!mobile && <small id={id + choice}>{translate(`widgets.attach.${choice}Hint`)}</small>}
          </span>
        </button>
      ))}
    </div>
  );
}
