import { ROOM_RULES_EVENT_TYPE } from "../../model/messages/systemLineTypes.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { clipName } from "../../model/people/clipName.ts";
import { translate } from "../../text/translate.ts";
import { type Line, type LineContext, nameInLine, textIn } from "./lineContext.ts";

/** Of several such changes in a row only the newest has a line. */
export const REPLACING_TYPES: ReadonlySet<string> = new Set([
  "m.room.name",
  "m.room.topic",
  "m.room.avatar",
  ROOM_RULES_EVENT_TYPE,
]);

/** The line for a change of the room itself. */
export function roomChangeLine(row: TimelineEvent, context: LineContext): Line | undefined {
  const name = nameInLine(row.sender, context);
  if (row.type === "m.room.pinned_events") return pinnedLine(row, name);
  if (row.type === ROOM_RULES_EVENT_TYPE) {
    return translate(`widgets.system.${textIn(row.content, "text") ? "changedRules" : "removedRules"}`, { name });
  }
  if (context.isDirect) return undefined;
  switch (row.type) {
    case "m.room.create":
      return translate("widgets.system.created", { name });
    case "m.room.name": {
      const groupName = textIn(row.content, "name");
      return groupName
        ? translate("widgets.system.renamed", { name, groupName: clipName(groupName) })
        : translate("widgets.system.removedName", { name });
    }
    case "m.room.topic":
      return translate("widgets.system.changedDescription", { name });
    case "m.room.avatar":
      return translate("widgets.system.changedPhoto", { name });
    default:
      return undefined;
  }
}

function pinnedLine(row: TimelineEvent, by: string): Line | undefined {
  const before = new Set(pinnedIn(row.prevContent));
  const added = pinnedIn(row.content).filter((id) => !before.has(id));
  if (added.length === 0) return undefined;
  return {
    kind: `pinned:${row.sender}`,
    who: added,
    render: (all) => translate("widgets.system.pinned", { by, count: all.length }),
  };
}

function pinnedIn(content: TimelineEvent["prevContent"]): string[] {
  return Array.isArray(content?.pinned) ? content.pinned.filter((id) => typeof id === "string") : [];
}
