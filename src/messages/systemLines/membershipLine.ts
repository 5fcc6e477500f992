import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { formatNameList } from "../../text/nameList.ts";
import { translate } from "../../text/translate.ts";
import { type Line, type LineContext, nameInLine, textIn } from "./lineContext.ts";

/** In a group with more members, others come and go without a line. */
const LARGE_ROOM_MEMBERS = 20;

export function membershipLine(row: TimelineEvent, context: LineContext, creator?: string): Line | undefined {
  const { subject, change } = readMembershipChange(row);
  const isMe = subject === context.myUserId;
  const name = nameInLine(
    subject,
    context,
    textIn(row.content, "displayname") ?? textIn(row.prevContent, "displayname"),
  );
  if (context.isDirect) return change === "left" && !isMe ? translate("widgets.system.leftChat", { name }) : undefined;

  if (change === "removed") {
    const by = nameInLine(row.sender, context);
    return {
      kind: `removed:${row.sender}`,
      who: [isMe ? translate("widgets.system.youRemoved") : name],
      render: (all) => translate("widgets.system.removed", { by, names: formatNameList(all) }),
    };
  }
  const before = row.prevContent?.membership;
  if (change === "joined" && subject === creator && !before) return undefined;
  if (change === "joined" && isMe && before === "invite" && row.prevSender && row.prevSender !== subject) {
    return translate("widgets.system.addedYou", { name: nameInLine(row.prevSender, context) });
  }
  if (!change || (!isMe && (context.memberCount ?? 0) > LARGE_ROOM_MEMBERS)) return undefined;
  return {
    kind: change,
    who: [name],
    render: (all) => translate(`widgets.system.${change}`, { names: formatNameList(all) }),
  };
}

/** The joins and leaves of those who came and went again by themselves, and did nothing in between. */
export function findBriefVisits(rows: readonly TimelineEvent[], myUserId: string): Set<string> {
  const visits = new Set<string>();
  const joins = new Map<string, string>();
  for (const row of rows) {
    if (row.type !== "m.room.member") {
      joins.delete(row.sender);
      continue;
    }
    const { subject, change } = readMembershipChange(row);
    if (subject === myUserId) continue;
    const join = joins.get(subject);
    if (change === "left" && join) visits.add(join).add(row.eventId);
    if (change === "joined") joins.set(subject, row.eventId);
    else if (row.content.membership !== "join") joins.delete(subject);
  }
  return visits;
}

function readMembershipChange(row: TimelineEvent): { subject: string; change?: "joined" | "left" | "removed" } {
  const subject = row.stateKey || row.sender;
  const { membership } = row.content;
  if (row.prevContent?.membership !== "join") return { subject, change: membership === "join" ? "joined" : undefined };
  if (membership === "leave" && row.sender === subject) return { subject, change: "left" };
  return { subject, change: membership === "leave" || membership === "ban" ? "removed" : undefined };
}
