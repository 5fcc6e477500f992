import { agentRequests } from "./agentRequests.ts";
import { agents } from "./agents.ts";
import { alerts } from "./alerts.ts";
import { busyList } from "./busyList.ts";
import { calls } from "./calls.ts";
import { longChatGoesOn, openingChats } from "./chatting.ts";
import { contacts } from "./contacts.ts";
import { filesTab } from "./filesTab.ts";
import { fileViewer } from "./fileViewer.ts";
import { firstVisit } from "./firstVisit.ts";
import { keptSession } from "./keptSession.ts";
import { longGoals } from "./longGoals.ts";
import { longPdf } from "./longPdf.ts";
import type { Figure } from "./report.ts";
import { requestCards } from "./requestCards.ts";
import { roomAtWork } from "./roomAtWork.ts";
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
  agents,
  "agent-requests": agentRequests,
  alerts,
  "request-cards": requestCards,
  "room-at-work": roomAtWork,
  "long-goals": longGoals,
  settings,
  "busy-list": busyList,
  typing,
  calls,
  upload,
  "file-viewer": fileViewer,
  "long-pdf": longPdf,
  "files-tab": filesTab,
};
