export type ToolbarFit = "full" | "compact" | "corner";

type Box = Pick<DOMRect, "top" | "right" | "bottom" | "left">;

/** How much of the toolbar fits into the free space beside a bubble. */
export function toolbarFit(row: Box, column: Box, own: boolean): ToolbarFit {
  const free = own ? column.left - row.left : row.right - column.right;
  if (free >= 123) return "full";
  return free >= 38 ? "compact" : "corner";
}

const REACTION_PICKER_SIZE_PX = 340;
const REACTION_PICKER_GAP_PX = 4;
const SCREEN_MARGIN_PX = 8;

/** Below the toolbar, else above it, else as low as the window allows. */
export function placeReactionPicker(toolbar: Box, own: boolean, window: { width: number; height: number }) {
  const lowest = window.height - SCREEN_MARGIN_PX - REACTION_PICKER_SIZE_PX;
  const furthest = window.width - SCREEN_MARGIN_PX - REACTION_PICKER_SIZE_PX;
  const below = toolbar.bottom + REACTION_PICKER_GAP_PX;
  const above = toolbar.top - REACTION_PICKER_GAP_PX - REACTION_PICKER_SIZE_PX;
  const otherwise = above >= SCREEN_MARGIN_PX ? above : Math.max(SCREEN_MARGIN_PX, lowest);
  const left = own ? toolbar.right - REACTION_PICKER_SIZE_PX : toolbar.left;
  return { top: below <= lowest ? below : otherwise, left: Math.max(SCREEN_MARGIN_PX, Math.min(left, furthest)) };
}

const LIFT_GAP_PX = 8;
const LIFT_MENU_WIDTH_PX = 252;
const LIFT_EDGE_PX = 12;
const LIFT_PREVIEW_MIN_PX = 72;
const LIFT_PREVIEW_MAX_SHARE = 0.34;

export interface Lift {
  /** Where the bubble stood. */
  source: Box;
  /** What the keyboard leaves of the screen, and the room to keep free at its ends. */
  screen: { top: number; width: number; height: number; paddingTop: number; paddingBottom: number };
  actionsHeight: number;
  own: boolean;
  /** A picture is scaled down where a text is cut short. */
  shrink: boolean;
  wide: boolean;
}

/** A lifted message starts where its bubble stood, and moves up only as far as it must for its actions to fit. */
export function placeLiftedMessage({ source, screen, actionsHeight, own, shrink, wide }: Lift) {
  const sourceHeight = source.bottom - source.top;
  const available = screen.height - screen.paddingTop - screen.paddingBottom;
  const room = Math.min(available - actionsHeight - LIFT_GAP_PX, Math.round(screen.height * LIFT_PREVIEW_MAX_SHARE));
  const previewHeight = Math.min(sourceHeight, Math.max(LIFT_PREVIEW_MIN_PX, room));
  const controlsHeight = Math.min(actionsHeight, available - previewHeight - LIFT_GAP_PX);
  const lowest = screen.paddingTop + available - (previewHeight + LIFT_GAP_PX + controlsHeight);
  const fromSide = own ? screen.width - source.right : source.left;
  const furthest = screen.width - LIFT_MENU_WIDTH_PX - LIFT_EDGE_PX;
  return {
    top: screen.top + Math.max(screen.paddingTop, Math.min(source.top, lowest)),
    inset: wide ? LIFT_EDGE_PX : Math.max(LIFT_EDGE_PX, Math.min(fromSide, furthest)),
    previewHeight,
    controlsHeight,
    scale: shrink && sourceHeight > 0 ? previewHeight / sourceHeight : 1,
    fades: !shrink && sourceHeight > previewHeight,
  };
}
