import { busyList } from "./busyList.ts";
import { longChatGoesOn, openingChats } from "./chatting.ts";
import { contacts } from "./contacts.ts";
import { filesTab } from "./filesTab.ts";
import { fileViewer } from "./fileViewer.ts";
import { firstVisit } from "./firstVisit.ts";
import { keptSession } from "./keptSession.ts";
import { longPdf } from "./longPdf.ts";
import type { Figure } from "./report.ts";
import { scrolling } from "./scrolling.ts";
import { settings } from "./settings.ts";
import type { Bench } from "./stage.ts";
import { typing } from "./typing.ts";
import { upload } from "./upload.ts";

/** What can be measured, under the names that `npm run bench -- <name>` takes. */
export const FIGURES: Record<string, (bench: Bench) => Promise<Figure[]>> = {
  "first-visit": firstVisit,
  start: keptSession,
  "opening-chats": openingChats,
  "long-chat": longChatGoesOn,
  scrolling,
  contacts,
  settings,
  "busy-list": busyList,
  typing,
  upload,
  "file-viewer": fileViewer,
  "long-pdf": longPdf,
  "files-tab": filesTab,
};
