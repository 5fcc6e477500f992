import type { Layout } from "react-resizable-panels";
import { deviceStorage } from "../../app/storage/quietStorage.ts";
import { isRecord } from "../../app/values/isRecord.ts";

export const SPLIT_ID = "thread-panel";
export const SIDE_PANEL_ID = "threads";

const KEY = `tamsel:panel-layout:${SPLIT_ID}`;
const SAVE_AFTER_MS = 300;
const DEFAULT_SIDE_PX = 440;

let chosen: Layout | undefined;
let saving: ReturnType<typeof setTimeout> | undefined;

/** The side pane's share of a page so wide, in percent: as the user last dragged it on this device. */
export function sideShare(pageWidth: number): number {
  const layout = chosen ?? deviceStorage.readJSON(KEY);
  const share = isRecord(layout) ? layout[SIDE_PANEL_ID] : undefined;
  return typeof share === "number" && share > 0 ? share : Math.min(50, (100 * DEFAULT_SIDE_PX) / pageWidth);
}

export function saveSplit(layout: Layout): void {
  chosen = layout;
  clearTimeout(saving);
  saving = setTimeout(() => {
    if (!deviceStorage.writeJSON(KEY, layout)) console.warn(`Failed to save panel layout for "${SPLIT_ID}"`);
  }, SAVE_AFTER_MS);
}
