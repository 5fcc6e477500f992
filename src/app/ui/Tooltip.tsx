import { Tooltip as Primitive } from "radix-ui";
import type { ComponentProps, FocusEvent, ReactElement } from "react";
import { classNames } from "./classNames.ts";

interface TooltipProps extends Pick<TooltipContentProps, "side" | "sideOffset" | "className"> {
  text: string;
  /** The button that the tip is about. */
  children: ReactElement;
}

/** Opens a small text beside a button that is hovered or has the keyboard's focus. */
export function Tooltip({ text, children, ...content }: TooltipProps) {
  return (
    <Primitive.Provider delayDuration={400}>
      <Primitive.Root>
        <Primitive.Trigger asChild onFocus={ignoreUnlessMovedByKeyboard}>
          {children}
        </Primitive.Trigger>
        <TooltipContent sideOffset={4} {...content}>
          {text}
        </TooltipContent>
      </Primitive.Root>
    </Primitive.Provider>
  );
}

/** A button also gets the focus back, from a dialog that is gone by then: nobody asked for its tip. */
function ignoreUnlessMovedByKeyboard(event: FocusEvent): void {
  if (!event.relatedTarget || !event.currentTarget.matches(":focus-visible")) event.preventDefault();
}

/** The key also closes what lies under the tip. A tip that was just fading would keep it from the menu that opened meanwhile. */
function shareKey(event: KeyboardEvent): void {
  // The next to call it is the tip itself.
  event.preventDefault = () => Reflect.deleteProperty(event, "preventDefault");
}

type TooltipContentProps = ComponentProps<typeof Primitive.Content>;

/** The body of a tip, for callers that build its root and trigger themselves. */
export function TooltipContent({ className, sideOffset = 0, children, ...rest }: TooltipContentProps) {
  return (
    <Primitive.Portal>
      <Primitive.Content
        data-slot="tooltip-content"
        sideOffset={sideOffset}
        collisionPadding={8}
        className={classNames("tooltip", className)}
        onEscapeKeyDown={shareKey}
        {...rest}
      >
        {children}
        <Primitive.Arrow className="tip" asChild>
          <i />
        </Primitive.Arrow>
      </Primitive.Content>
    </Primitive.Portal>
  );
}
